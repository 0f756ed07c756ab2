#include "controls/MenuButton.h"

#include <QPointer>

MenuButton::MenuButton(QWidget* parent)
    : KXButton(parent)
{
    setCheckable(true);
    setPictogram("arrow_down");
    setPictogramPosition(Right);
    connect(this, &QAbstractButton::clicked, this, [this] { openMenu(); });
}

void MenuButton::openMenu()
{
    m_menu = makeMenu();
    m_menu->closeCallback
        = [button = QPointer(this), close = std::exchange(m_menu->closeCallback, {})] {
              if (button)
                  button->setChecked(false);
              if (close)
                  close();
          };
    m_menu->show(this);
}
