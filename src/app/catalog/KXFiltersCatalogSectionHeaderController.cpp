#include "catalog/KXFiltersCatalogSectionHeaderController.h"

#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

KXFiltersCatalogSectionHeaderController::KXFiltersCatalogSectionHeaderController(
    const QString& name, bool delimiterExists)
    : m_name(name)
    , m_delimiterExists(delimiterExists)
{
}

QWidget* KXFiltersCatalogSectionHeaderController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 4);
    rows->setSpacing(theme().spacing);
    if (m_delimiterExists) {
        auto* line = new KXAbstractBackgroundView;
        line->setFixedHeight(1);
        line->setBackgroundColor(theme().line);
        rows->addWidget(line);
    }
    auto* label = secondaryLabel(localized(m_name).toUpper());
    label->setFont(kitFont(10, QFont::DemiBold));
    rows->addWidget(label);
    return view;
}
