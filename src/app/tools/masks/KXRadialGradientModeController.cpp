#include "tools/masks/KXRadialGradientModeController.h"

#include "resources/KXSLocalization.h"

void KXRadialGradientModeController::addToolControls(QHBoxLayout* row)
{
    addButton(row, invertButton, "invertButton", localized("Turn the Circle Inside Out"),
        [this] { mainModel->appState()->radialGradientToolInvertButtonClicked(); });
    invertButton->setCheckable(false);
    invertButton->setText(localized("Invert"));
}
