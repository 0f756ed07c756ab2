#include "tools/masks/KXBrushToolSelectionController.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"

using Document = std::weak_ptr<KXDocument>;
using Layer = std::shared_ptr<KXLayer>;

static void editMaskOf(const Layer& layer, KXImageProcessor& processor)
{
    processor.setActiveLayer(layer); // a filter stays in the active one
    processor.setEditedLayer(layer);
}

static KXSuperMenuItem* itemForTool(
    const Document& document, const Layer& layer, const char* title, const char* picture, int mode)
{
    auto* item = KXAppStyleMenuItem::itemWithTitle(localized(title), [=](KXSuperMenuItem*) {
        const auto current = document.lock();
        if (!current || !current->imageProcessor())
            return;
        if (layer)
            editMaskOf(layer, *current->imageProcessor());
        current->appState()->transitStartWithRelease(mode);
    });
    item->setIcon(properImageNamed(picture));
    item->validate = [=](KXSuperMenuItem* shown) {
        const auto current = document.lock();
        shown->setChecked(current && current->appState()->isCurrentMode({quint64(mode)}));
        return current != nullptr;
    };
    return item;
}

std::shared_ptr<KXSuperMenu> KXBrushToolSelectionController::selectionControllerWithMainModel(
    const std::shared_ptr<KXDocument>& document, const Layer& forLayer)
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 1;
    const Document weak = document;
    menu->addItem(itemForTool(weak, forLayer, "Brush", "brush_mask", KXModeBrush));
    menu->addItem(itemForTool(weak, forLayer, "Radial Mask", "radial_mask", KXModeRadial));
    menu->addItem(itemForTool(weak, forLayer, "Gradient Mask", "gradient_mask", KXModeGradient));
    menu->addItem(KXSuperMenuItem::separatorItem());

    auto* luminosity
        = KXAppStyleMenuItem::itemWithTitle(localized("Luminosity"), [=](KXSuperMenuItem*) {
              if (const auto current = weak.lock())
                  current->reaction()->reactionMark(
                      KXUIIdMaskCreateLuminosity, QVariant::fromValue(forLayer));
          });
    luminosity->setIcon(properImageNamed("luminosity_mask"));
    luminosity->validate = [=](KXSuperMenuItem*) {
        const auto current = weak.lock();
        return current
            && current->validator()->enabledMark(
                KXUIIdMaskCreateLuminosity, QVariant::fromValue(forLayer));
    };
    menu->addItem(luminosity);
    return menu;
}
