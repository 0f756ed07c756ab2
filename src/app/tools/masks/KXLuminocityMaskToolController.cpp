#include "tools/masks/KXLuminocityMaskToolController.h"

#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "tools/masks/KXLuminocityMaskNumbersBarView.h"

QWidget* KXLuminocityMaskToolController::makeView()
{
    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins({});
    row->setSpacing(theme().spacing);
    const auto add = [&](QPushButton*& button, const char* name, const char* title) {
        button = formButton(localized(title));
        button->setObjectName(name);
        row->addWidget(button);
    };
    add(showMaskButton, "showMaskButton", "Show Mask");
    addOutlet(row, numbersBarView, "numbersBarView");
    add(selectAllButton, "selectAllButton", "Select All");
    row->addStretch();
    add(cancelButton, "cancelButton", "Cancel");
    add(applyButton, "applyButton", "Apply");

    showMaskButton->setCheckable(true);
    applyButton->setDefault(true);
    QObject::connect(
        selectAllButton, &QPushButton::clicked, view, [this] { numbersBarView->selectAll(); });
    const auto report = [&](const QPushButton* button, const std::function<void()>& block) {
        QObject::connect(button, &QPushButton::clicked, view, [&block] {
            if (const auto copy = block)
                copy();
        });
    };
    report(cancelButton, cancelButtonClicked);
    report(applyButton, applyButtonClicked);
    return view;
}
