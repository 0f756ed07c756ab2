#include "controls/DeletableMenuItem.h"

#include "controls/RemoveButton.h"
#include "controls/formControls.h"
#include "menus/KXSuperMenu.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

static QString shortened(const QString& name, int mostCharacters)
{
    return name.size() <= mostCharacters ? name : name.left(mostCharacters) + "...";
}

DeletableMenuItem::DeletableMenuItem(
    const QString& name, int mostCharacters, Action whenChosen, Action deletion)
    : KXAppStyleMenuItem(shortened(name, mostCharacters), std::move(whenChosen))
    , m_deletion(std::move(deletion))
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
        setFixedWidth(item.icon().isNull() ? 20 : 48);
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

QWidget* DeletableMenuItem::makeRow()
{
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins(0, 0, 6, 0);
    columns->setSpacing(0);
    columns->addWidget(new StateAndPicture(*this));
    auto* label = new QLabel(text());
    label->setFont(settings->font);
    setTextColor(label, isChecked() ? settings->onStateColor : settings->offStateColor);
    columns->addWidget(label, 1);
    auto* deleteButton = new RemoveButton;
    deleteButton->setObjectName("deleteButton");
    deleteButton->hidesAtRest = true;
    deleteButton->setToolTip(localized("Delete"));
    columns->addWidget(deleteButton);
    connect(deleteButton, &QAbstractButton::clicked, this, [this] {
        const Action deletion = m_deletion; // a copy: the menu may end
        parentMenu()->hideAll();
        deletion(this);
    });
    return row;
}
