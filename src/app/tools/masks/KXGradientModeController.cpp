#include "tools/masks/KXGradientModeController.h"

#include "resources/KXSLocalization.h"
#include "tools/masks/GradientTool.h"

#include <QButtonGroup>

void KXGradientModeController::addToolControls(QHBoxLayout* row)
{
    const auto state = mainModel->appState();
    QHBoxLayout* modes = addGroup(row);
    addButton(modes, addModeButton, "addModeButton", localized("Add to the Mask"),
        [=] { state->gradientToolAddModeButtonClicked(); });
    addModeButton->setText(localized("Add"));
    addButton(modes, subtractModeButton, "subtractModeButton", localized("Take from the Mask"),
        [=] { state->gradientToolSubtractModeButtonClicked(); });
    subtractModeButton->setText(localized("Subtract"));

    auto* choice = new QButtonGroup(addModeButton); // one of them is always on
    choice->addButton(addModeButton);
    choice->addButton(subtractModeButton);
    const auto show = [this](MaskMode mode) {
        (mode == MaskMode::Add ? addModeButton : subtractModeButton)->setChecked(true);
    };
    show(state->settings<GradientSettings>()->mode);
    m_observers.add(kKXMaskChangeModeNotification, state, show);
}
