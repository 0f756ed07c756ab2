#include "layers/KXLayerMenuController.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "document/Exposure.h"
#include "document/KXLyrDocument.h"
#include "menus/KXAppStyleMenuItem.h"
#include "presets/KXSaveAsPresetViewController.h"
#include "presets/ThumbnailCache.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "tools/masks/maskMenus.h"

using Menu = KXLayerMenuController::Menu;
using Document = KXLayerMenuController::Document;
using Layer = KXLayerMenuController::Layer;

static KXSuperMenuItem* addItem(
    KXSuperMenu& menu, const char* title, const std::function<bool(KXSuperMenuItem*)>& validate)
{
    auto* item = KXSuperMenuItem::itemWithTitle(localized(title));
    item->setSubmenu(KXSuperMenu::menu());
    item->validate = validate;
    menu.addItem(item);
    return item;
}

// ---- the exposures of a merged set

static QString titleOfExposure(const KXLyrDocument& document, int index)
{
    const QUrl url = document.bracketURLs()[index];
    const QString ev = Exposure{url, document.evForURL(url)}.evText();
    const QString title = localized("HDR Frame %1").arg(index);
    return ev.isEmpty() ? title : title + " (" + ev + ')';
}

static Menu exposuresMenu(const std::shared_ptr<KXLyrDocument>& document)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    const QList<QUrl> urls = document->bracketURLs();
    for (int index = 0; index < urls.size(); ++index) {
        const QString title = titleOfExposure(*document, index);
        const auto add = [=, weak = std::weak_ptr(document)](KXSuperMenuItem*) {
            if (const auto held = weak.lock())
                KXUIReaction(*held).reactionMark(KXUIIdAddBracketItemImageLayer,
                    QVariantMap{{"name", title}, {"url", urls[index]}});
        };
        auto* item = KXSuperMenuItem::itemWithTitle(title, add);
        menu->addItem(item);
        const auto show = [item = QPointer(item)](const KXImage::Ref& thumbnail) {
            if (item && thumbnail)
                item->setIcon(QPixmap::fromImage(thumbnail->CGImage()));
        };
        const QString path = document->cachedUrlForPath(urls[index].toLocalFile()).toLocalFile();
        ThumbnailCache::getCachedThumbForPath(path, 50, show);
    }
    return menu;
}

static KXSuperMenuItem* addExposuresItem(KXSuperMenu& menu, const MenuDocument& document)
{
    return addItem(menu, "Add New HDR Bracket Layer", [=](KXSuperMenuItem* shown) {
        const auto merged = std::dynamic_pointer_cast<KXLyrDocument>(document());
        shown->setVisible(merged && merged->bracketURLs().size() > 1);
        if (!shown->isVisible())
            return false;
        shown->setSubmenu(exposuresMenu(merged));
        return KXUIValidator(*merged).enabledMark(KXUIIdAddBracketItemImageLayer);
    });
}

// ---- one layer

static Menu textureMappingMenu(const Layer& layer)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    const std::pair<const char*, int> modes[] = {{"Fill", 1}, {"Scale To Fit", 2}, {"Fit", 3}};
    for (const auto& [title, mode] : modes) {
        auto* item = KXSuperMenuItem::itemWithTitle(localized(title),
            [=, mode = mode](KXSuperMenuItem*) { layer->setTextureScaleMode(mode); });
        item->setChecked(layer->textureScaleMode() == mode);
        menu->addItem(item);
    }
    return menu;
}

// Its previews belong to no effect that is edited on the canvas.
static Menu blendMenu(const Document& document, const Layer& layer)
{
    const auto report = [](const KXBlendMode& mode) {
        KXEditImageScreenAction::layerBlendSelection(mode.name()).fire();
    };
    auto menu
        = KXLayerMenuController::blendModeMenuForLayer(layer, document->pictureHistory(), report);
    menu->showCallback = [begin = menu->showCallback, current = whileItLives(document)] {
        if (const auto held = current())
            KXUIReaction(*held).reactionMark(KXUIIdChangeModeReaction);
        begin();
    };
    return menu;
}

// The commands for all its filters work on the active layer, so only that one's menu has them.
static Menu menuForLayer(const Document& document, const Layer& layer,
    std::initializer_list<KXUIMark> filterCommands = {})
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    const QVariant object = QVariant::fromValue(layer);
    const MenuDocument current = whileItLives(document);
    addCommands(*menu,
        {KXUIIdLayerDisable, KXUIIdNotFound, KXUIIdLayerDelete, KXUIIdLayerRasterize,
            KXUIIdLayerDuplicate, KXUIIdLayerRename, KXUIIdNotFound},
        current, object);
    if (filterCommands.size() > 0) {
        addCommands(*menu, filterCommands, current);
        menu->addItem(KXSaveAsPresetViewController::menuItem(current));
        menu->addItem(KXSuperMenuItem::separatorItem());
    }
    // What can't be hidden can't be mixed in another way or moved either.
    const auto isChangeable = [=](KXSuperMenuItem*) {
        return current() && KXUIValidator(*current()).enabledMark(KXUIIdLayerDisable, object);
    };
    addItem(*menu, "Blend", isChangeable)->setSubmenu(blendMenu(document, layer));
    menu->addItem(KXSuperMenuItem::separatorItem());
    addItem(*menu, "Image Mapping", [=](KXSuperMenuItem* item) {
        return !layer->isAdjustmentLayer() && isChangeable(item);
    })->setSubmenu(textureMappingMenu(layer));
    menu->addItem(KXSuperMenuItem::separatorItem());
    addItem(*menu, "Mask", isChangeable)->setSubmenu(maskMenuForLayer(document, layer));
    return menu;
}

Menu KXLayerMenuController::contextMenuForLayers(
    const Document& document, const std::vector<Layer>& layers)
{
    if (layers.size() == 1)
        return menuForLayer(document, layers.front());
    auto menu = KXSuperMenu::menu(applicationStyle());
    addCommands(*menu, {KXUIIdLayersMergeAll, KXUIIdLayersMergeVisible, KXUIIdLayerDelete},
        whileItLives(document), QVariant::fromValue(layers));
    return menu;
}

// ---- all layers

Menu KXLayerMenuController::addLayerContextMenu(const Document& document)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    const MenuDocument current = whileItLives(document);
    addCommands(*menu, {KXUIIdAddAdjustmentLayer, KXUIIdAddImageLayer, KXUIIdAddOriginalImageLayer},
        current);
    addExposuresItem(*menu, current);
    addCommands(*menu, {KXUIIdNotFound, KXUIIdLayersCreateStampedLayer}, current);
    const char* const pictures[] = {"adjustment_icon", "custom_icon", "custom_icon", "custom_icon",
        nullptr, "stamped_layer_icon"};
    const auto items = menu->itemArray();
    for (int index = 0; index < items.size(); ++index) {
        items[index]->stateless = true;
        items[index]->setIcon(properImageNamed(pictures[index]));
    }
    return menu;
}

void KXLayerMenuController::fillLayersMenu(KXSuperMenu& menu, const MenuDocument& document)
{
    addCommands(menu, {KXUIIdAddAdjustmentLayer, KXUIIdAddImageLayer, KXUIIdAddOriginalImageLayer},
        document);
    addExposuresItem(menu, document);
    addCommands(menu,
        {KXUIIdLayersCreateStampedLayer, KXUIIdNotFound, KXUIIdLayersMergeVisible,
            KXUIIdLayersMergeAll, KXUIIdLayerRasterize, KXUIIdNotFound},
        document);
    auto* current = addItem(menu, "Current Layer", [document](KXSuperMenuItem* shown) {
        const auto held = document();
        const auto processor = held ? held->imageProcessor() : nullptr;
        if (!processor || !KXUIValidator(*held).enabledMark(KXUIIdLayersChangeSelect))
            return false;
        shown->setSubmenu(menuForLayer(
            held, processor->activeLayer(), {KXUIIdAllFiltersReset, KXUIIdAllFiltersRemove}));
        return true;
    });
    // A menu that stays must not keep the layer.
    menu.closeCallback = [current] { current->setSubmenu(KXSuperMenu::menu()); };
}

Menu KXLayerMenuController::layersMenu(const Document& document)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    fillLayersMenu(*menu, whileItLives(document));
    return menu;
}

// ---- blend modes

Menu KXLayerMenuController::blendModeMenuForLayer(const Layer& layer,
    const std::shared_ptr<KXHistoryManager>& historyManager,
    std::function<void(const KXBlendMode& mode)> didChoose)
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 2;
    menu->settings.applyOnMouseOver = true;
    for (const std::optional<KXBlendMode>& mode : KXBlendMode::blendModeInstances()) {
        if (!mode) {
            menu->addItem(KXSuperMenuItem::separatorItem());
            continue;
        }
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(mode->name()));
        item->highlightAction = [=](KXSuperMenuItem*) { layer->setBlendMode(*mode); };
        item->action = [=](KXSuperMenuItem*) {
            layer->setBlendMode(*mode);
            didChoose(*mode);
        };
        item->validate = [=](KXSuperMenuItem* shown) {
            shown->setChecked(layer->blendMode() == *mode);
            return true;
        };
        menu->addItem(item);
    }
    menu->showCallback = [historyManager] { historyManager->startTemporaryHistoryMode(); };
    menu->applyCallback = [historyManager] { historyManager->applyTemporaryHistory(); };
    menu->closeCallback = [historyManager] { historyManager->cancelTemporaryHistory(); };
    return menu;
}
