#include "filters/KXAdjustHeaderViewController.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "document/KXInjectorService.h"
#include "effects/KXDCPHelper.h"
#include "menus/KXAppStyleMenuItem.h"
#include "presets/KXSaveAsPresetViewController.h"
#include "resources/KXSLocalization.h"
#include "tables/KXMode.h"
#include "tables/commands.h"
#include "theme/theme.h"

#include <QHBoxLayout>

// ---- the view

QWidget* KXAdjustHeaderViewController::makeView()
{
    auto* view = new QWidget;
    view->setFixedHeight(32);
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(6, 0, 6, 0);
    columns->setSpacing(0); // "Custom Workspace" just fits in
    addOutlet(columns, btnName, "btnName");
    btnName->setFlat(true);
    btnName->setCheckable(true);
    btnName->setText(localized("Filters"));
    btnName->setPictogram("arrow_down");
    btnName->setPictogramPosition(KXButton::Right);
    btnName->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed); // long is the name beside it
    QObject::connect(btnName, &QAbstractButton::clicked, view, [this] { btnNamePressed(); });
    m_workspace = KXInjectorService::makeInstanceByProtocol<KXViewController>(
        "KXWorkspaceSelectionProtocol");
    columns->addWidget(m_workspace->contentView());
    columns->addStretch();
    // Layers without a picture lack these two. The others keep their places at the end.
    addButton(columns, lensButton, "lensButton", KXUIIdSpecialFilterLensCorrection, "lens_icon");
    addButton(columns, transformButton, "transformButton", KXUIIdSpecialFilterTransform,
        "transform_icon");
    addButton(columns, addFiltersButton, "addFiltersButton", KXUIIdChangeFilterCatalogVisibility,
        "add_filter_icon");
    addButton(
        columns, restartEffectsButton, "restartEffectsButton", KXUIIdAllFiltersReset, "btn_reset");
    return view;
}

void KXAdjustHeaderViewController::addButton(
    QLayout* columns, KXButton*& button, const char* name, qint64 mark, const char* picture)
{
    addOutlet(columns, button, name);
    button->identifier = KXUserInterfaceService::sharedInstance().identifierForMark(KXUIMark(mark));
    button->setPictogram(picture);
    button->setCheckable(commandWithMark(mark).canBeOn());
    QObject::connect(button, &QAbstractButton::clicked, button, [this, button] {
        if (mainModel)
            KXUIReaction(*mainModel).reactionIdentifier(button->identifier);
        validateButtons(); // a click pushes it whatever comes of it
    });
}

// ---- the menu

void KXAdjustHeaderViewController::btnNamePressed()
{
    if (!mainModel)
        return btnName->setChecked(false);
    m_menu = makeMenu();
    m_menu->closeCallback = m_guard([this] { btnName->setChecked(false); });
    m_menu->show(btnName);
}

std::shared_ptr<KXSuperMenu> KXAdjustHeaderViewController::makeMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    menu->settings.senderPosition = 1;
    const auto document = mainModel.lock();
    const auto add = [&](const char* title, KXUIMark mark) {
        if (KXUIValidator(*document).hiddenMark(mark))
            return;
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(title),
            [=](KXSuperMenuItem*) { KXUIReaction(*document).reactionMark(mark); });
        item->setChecked(KXUIValidator(*document).stateMark(mark));
        item->setEnabled(KXUIValidator(*document).enabledMark(mark));
        menu->addItem(item);
    };
    add("Reset All", KXUIIdAllFiltersReset);
    add("Delete All", KXUIIdAllFiltersRemove);
    menu->addItem(KXSuperMenuItem::separatorItem());
    add("Single View Mode", KXUIIdSingleViewMode);
    menu->addItem(KXSuperMenuItem::separatorItem());
    add("Collapse All", KXUIIdAllFiltersCollapse);
    add("Expand All", KXUIIdAllFiltersExpand);
    menu->addItem(KXSuperMenuItem::separatorItem());
    menu->addItem(KXSaveAsPresetViewController::menuItem(whileItLives(document)));
    menu->addItem(KXSuperMenuItem::separatorItem());
    add("Rasterize All", KXUIIdLayerRasterize);
    return menu;
}

// ---- the document

void KXAdjustHeaderViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    view();
    m_workspace->setMainModel(model);
    observePicture();
}

std::vector<KXNotificationObserver>
KXAdjustHeaderViewController::notificationObserversForMainModel()
{
    return {
        {kKXTransitEndNotification, mainModel->appState(), [this] { validateButtons(); }},
        {kKXFilterCatalogDidChangeVisibility, mainModel->appState(), [this] { validateButtons(); }},
        {kKXTopbarAdjustersVisibleChangeStateNotification, mainModel->appState(),
            [this] { validateButtons(); }},
        {KXDefaultDCPDidChangeNotification, {}, [this] { validateButtons(); }},
        {KXDocumentNotification::didChangeImageProcessor, mainModel, [this] { observePicture(); }},
    };
}

void KXAdjustHeaderViewController::observePicture()
{
    m_pictureObservers.clear();
    if (const auto processor = mainModel ? mainModel->imageProcessor() : nullptr) {
        m_pictureObservers.add(
            kKXImageProcessorActiveLayerDidChange, processor, [this] { activeLayerDidChange(); });
        m_pictureObservers.add(kKXImageProcessorStateDidChange, processor, [this] {
            restartEffectsButton->setEnabled(
                KXUIValidator(*mainModel).enabledMark(KXUIIdAllFiltersReset));
        });
    }
    activeLayerDidChange();
}

void KXAdjustHeaderViewController::activeLayerDidChange()
{
    m_layerObservers.clear();
    const auto processor = mainModel ? mainModel->imageProcessor() : nullptr;
    const auto layer = processor ? processor->activeLayer() : nullptr;
    if (layer) {
        m_layerObservers.add(
            KXLayerDidChangeSublayersNotification, layer, [this] { validateButtons(); });
        const auto state = mainModel->appState();
        if (!layer->isLayerWithLens() && belongsTo(state->currentMode(), ModeFamily::Lens))
            state->transitRevert();
    }
    validateButtons();
}

void KXAdjustHeaderViewController::validateButtons()
{
    const auto document = mainModel.lock();
    const auto processor = document ? document->imageProcessor() : nullptr;
    const auto layer = processor ? processor->activeLayer() : nullptr;
    view()->setEnabled(layer != nullptr);
    if (!layer)
        return;
    for (KXButton* button : {addFiltersButton, lensButton, transformButton, restartEffectsButton})
        KXUIValidator(*document).validate(button);
    for (KXButton* button : {lensButton, transformButton}) {
        if (!layer->isLayerWithLens())
            button->hide();
    }
}
