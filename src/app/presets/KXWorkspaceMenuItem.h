#pragma once

#include "menus/KXAppStyleMenuItem.h"

// A workspace of the user, with a button to delete it.
class KXWorkspaceMenuItem : public KXAppStyleMenuItem {
public:
    KXWorkspaceMenuItem(const QString& name, Action whenChosen, Action deleteWorkspace);

private:
    QWidget* makeRow();

    const Action m_deleteWorkspace;
};
