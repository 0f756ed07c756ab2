#pragma once

#include "menus/KXAppStyleMenuItem.h"

// Something of the user's own, with a button to delete it. Of a long name the menu shows only the
// beginning.
class DeletableMenuItem : public KXAppStyleMenuItem {
public:
    DeletableMenuItem(const QString& name, int mostCharacters, Action whenChosen, Action deletion);

private:
    QWidget* makeRow();

    const Action m_deletion;
};
