#include "tools/masks/KXBrushToolSelectionController.h"

#include "commands/commandItems.h"
#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "tools/masks/maskCommands.h"

std::shared_ptr<KXSuperMenu> KXBrushToolSelectionController::selectionControllerWithMainModel(
    const std::shared_ptr<KXDocument>& document, const std::shared_ptr<KXLayer>& forLayer)
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 1;
    const struct {
        KXUIMark mark;
        const char *title = nullptr, *picture = nullptr;
    } ways[] = {
        {KXUIIdSelectBrush, "Brush", "brush_mask"},
        {KXUIIdSelectRadial, "Radial Mask", "radial_mask"},
        {KXUIIdSelectGradient, "Gradient Mask", "gradient_mask"},
        {KXUIIdNotFound},
        {KXUIIdMaskCreateLuminosity, "Luminosity", "luminosity_mask"},
    };
    for (const auto& [mark, title, picture] : ways) {
        addCommands(*menu, {mark}, whileItLives(document), QVariant::fromValue(forLayer));
        if (mark == KXUIIdNotFound)
            continue;
        KXSuperMenuItem* item = menu->itemArray().last();
        item->setIcon(properImageNamed(picture));
        item->validate = [title, validate = item->validate](KXSuperMenuItem* shown) {
            const bool isEnabled = validate(shown);
            shown->setText(localized(title)); // shorter than elsewhere
            return isEnabled;
        };
    }
    return menu;
}

static void drawOrLeave(const std::shared_ptr<KXLayer>& layer, KXImageProcessor& processor)
{
    if (processor.editedLayer() == layer)
        processor.setEditedLayer(nullptr);
    else
        editMaskOf(layer, processor);
}

void KXBrushToolSelectionController::prepareBrushButton(
    KXAbstractButton* button, std::function<Target()> target)
{
    button->setPictogram("bursh_layer_btn");
    button->setToolTip(localized("Draw Mask"));
    button->setCheckable(true);
    QObject::connect(button, &QAbstractButton::clicked, button, [=] {
        const auto [document, layer] = target();
        const auto processor = document->imageProcessor();
        button->setChecked(processor->editedLayer() == layer); // the click alone doesn't count
        if (belongsTo(document->appState()->currentMode(), ModeFamily::Mask))
            drawOrLeave(layer, *processor);
        else
            selectionControllerWithMainModel(document, layer)->show(button);
    });
}
