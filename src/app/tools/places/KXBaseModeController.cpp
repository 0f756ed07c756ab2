#include "tools/places/KXBaseModeController.h"

#include "resources/KXSLocalization.h"

void KXBaseModeController::addControls(QHBoxLayout* row)
{
    addTitle(row, titleTextField, "titleTextField", localized(m_title));
}
