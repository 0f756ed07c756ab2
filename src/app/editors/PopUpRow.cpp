#include "editors/PopUpRow.h"

#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QHBoxLayout>
#include <QLabel>

PopUpRow::PopUpRow(QWidget* parent)
    : QWidget(parent)
    , m_title(new QLabel)
    , m_button(new KXPopUpButton)
{
    m_title->setFont(kitFont());
    auto* columns = new QHBoxLayout(this);
    columns->setContentsMargins(0, 4, 0, 4);
    columns->addWidget(m_title, 1);
    columns->addWidget(m_button);
    QObject::connect(m_button, &QAbstractButton::clicked, this, [this] {
        if (const auto report = didChoose)
            report(selectedIndex());
    });
}

void PopUpRow::setTitle(const QString& title)
{
    m_title->setText(title);
    m_button->setAccessibleName(title);
}

void PopUpRow::setChoices(const QStringList& choices)
{
    if (choices == std::exchange(m_choices, choices))
        return;
    auto menu = KXSuperMenu::menu(applicationStyle());
    for (int index = 0; index < choices.size(); ++index) {
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(choices[index]));
        item->tag = index;
        menu->addItem(item);
    }
    m_button->setPopUpMenu(std::move(menu));
}

void PopUpRow::setSelectedIndex(int index) { m_button->selectItemWithTag(index); }
