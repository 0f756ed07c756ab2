#include "tools/ToolStrip.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "controls/formControls.h"
#include "menus/keyText.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

QWidget* ToolStrip::makeView()
{
    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins({});
    row->setSpacing(theme().spacing);
    addControls(row);
    row->addStretch();

    const auto add = [&](QPushButton*& button, const char* name, const char* title, auto action) {
        button = formButton(localized(title));
        button->setObjectName(name);
        button->setFixedWidth( // less than in dialogs, because the picture can be narrow
            std::max(64, 24 + button->fontMetrics().horizontalAdvance(button->text())));
        row->addWidget(button);
        QObject::connect(button, &QPushButton::clicked, view, action);
    };
    add(resetButton, "resetButton", "Reset",
        [this] { mainModel->reaction()->reactionMark(KXUIIdResetReaction); });
    if (!hasCancel())
        resetButton->setToolTip(localized("Reset") + " ("
            + textOfKey(KXUIValidator::keyEquivalentMark(KXUIIdBackspaceReaction)) + ')');
    if (hasCancel())
        add(cancelButton, "cancelButton", "Cancel",
            [this] { mainModel->appState()->onSubbarApplyOrCancel(false); });
    add(applyButton, "applyButton", applyTitle(),
        [this] { mainModel->reaction()->reactionMark(KXUIIdEnterReaction); });
    applyButton->setDefault(true);
    applyButton->setToolTip(localized(applyTitle()) + " (" + localized("Return") + ')');
    return view;
}

QHBoxLayout* ToolStrip::addGroup(QHBoxLayout* row)
{
    auto* group = new QHBoxLayout;
    group->setSpacing(2);
    row->addLayout(group);
    return group;
}

KXButton* ToolStrip::addButton(QHBoxLayout* group, KXButton*& button, const char* name,
    const QString& toolTip, std::function<void()> action)
{
    addOutlet(group, button, name);
    button->setFlat(true);
    button->setCheckable(true); // pushed while it is on, or while what it opens is there
    button->setToolTip(toolTip);
    QObject::connect(button, &QAbstractButton::clicked, button, std::move(action));
    return button;
}
