#include "presets/KXWorkspaceMenuItem.h"

#include "controls/RemoveButton.h"
#include "menus/KXSuperMenu.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

static constexpr int mostCharacters = 21;

static QString shortened(const QString& name)
{
    return name.size() <= mostCharacters ? name : name.left(mostCharacters) + "...";
}

KXWorkspaceMenuItem::KXWorkspaceMenuItem(
    const QString& name, Action whenChosen, Action deleteWorkspace)
    : KXAppStyleMenuItem(shortened(name), std::move(whenChosen))
    , m_deleteWorkspace(std::move(deleteWorkspace))
{
    makeView = [this] { return makeRow(); };
}

namespace {

// What menus paint at the left of plain rows.
class StateAndPicture : public QWidget {
public:
    explicit StateAndPicture(const KXSuperMenuItem& item)
        : m_item(item)
    {
        setFixedWidth(48);
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        const double center = height() / 2.0;
        if (m_item.isChecked())
            paintCheckMark(painter, {5, center - 7, 14, 14}, theme().accent);
        paintIcon(painter, m_item.icon(), {22, center - 8, 16, 16});
    }

private:
    const KXSuperMenuItem& m_item;
};

}

QWidget* KXWorkspaceMenuItem::makeRow()
{
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins(0, 0, 6, 0);
    columns->setSpacing(0);
    columns->addWidget(new StateAndPicture(*this));
    auto* label = new QLabel(text());
    label->setFont(kitFont(13));
    columns->addWidget(label, 1);
    auto* deleteButton = new RemoveButton;
    deleteButton->setObjectName("deleteButton");
    deleteButton->hidesAtRest = true;
    deleteButton->setToolTip(localized("Delete"));
    columns->addWidget(deleteButton);
    connect(deleteButton, &QAbstractButton::clicked, this, [this] {
        const Action deletion = m_deleteWorkspace; // a copy: the menu may end
        parentMenu()->hideAll();
        deletion(this);
    });
    return row;
}
