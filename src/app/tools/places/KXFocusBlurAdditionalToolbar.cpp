#include "tools/places/KXFocusBlurAdditionalToolbar.h"

#include "commands/toolCommands.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

QWidget* KXFocusBlurAdditionalToolbar::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().panel);
    auto* row = new QHBoxLayout(view);
    row->setSpacing(theme().spacing);
    row->addStretch();
    addOutlet(row, focusAreaButton, "focusAreaButton");
    focusAreaButton->setText(localized("Focus Area"));
    focusAreaButton->setCheckable(true);
    focusAreaButton->setChecked(true);
    addOutlet(row, applyButton, "applyButton");
    applyButton->setText(localized("Done"));
    applyButton->setToolTip(toolTipOfDone());
    row->addStretch();
    QObject::connect(
        focusAreaButton, &QAbstractButton::clicked, view, [this] { focusButtonDidClick(); });
    QObject::connect(
        applyButton, &QAbstractButton::clicked, view, [this] { applyButtonDidClick(); });
    return view;
}
