#include "editors/ListWithOperation.h"

#include "theme/theme.h"

void ListWithOperation::reloadUI()
{
    KXEffectViewController::reloadUI();
    if (!operationButton) { // after the rows, which the first effect has brought
        auto* row = new QHBoxLayout;
        row->setContentsMargins(theme().margin, theme().spacing, theme().margin, theme().spacing);
        row->setSpacing(theme().spacing);
        static_cast<QVBoxLayout*>(view()->layout())->addLayout(row);
        addButtons(row);
    }
    KXSegmentModeEffectViewController::reloadUI();
}
