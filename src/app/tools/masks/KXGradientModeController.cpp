#include "tools/masks/KXGradientModeController.h"

#include "resources/KXSLocalization.h"

#include <QButtonGroup>

// Kept with the document, because a strip that is made anew while its tool goes on shows the same.
struct GradientSettings {
    MaskMode mode = MaskMode::Add;
};

void KXGradientModeController::addToolControls(QHBoxLayout* row)
{
    const auto state = mainModel->appState();
    auto* settings = state->settings<GradientSettings>();
    if (state->isCurrentMode({KXModeTransit}))
        *settings = {}; // the tool begins

    QHBoxLayout* modes = addGroup(row);
    addButton(modes, addModeButton, "addModeButton", localized("Add to the Mask"), [=] {
        settings->mode = MaskMode::Add;
        state->gradientToolAddModeButtonClicked();
    });
    addModeButton->setText(localized("Add"));
    addButton(
        modes, subtractModeButton, "subtractModeButton", localized("Take from the Mask"), [=] {
            settings->mode = MaskMode::Subtract;
            state->gradientToolSubtractModeButtonClicked();
        });
    subtractModeButton->setText(localized("Subtract"));

    auto* choice = new QButtonGroup(addModeButton); // one of them is always on
    choice->addButton(addModeButton);
    choice->addButton(subtractModeButton);
    (settings->mode == MaskMode::Add ? addModeButton : subtractModeButton)->setChecked(true);
}
