#pragma once

#include "keys/KXUnicodeService.h"
#include "menus/KXMenu.h"
#include "tables/KXUIMark.h"

class KXDocument;
class QMenuBar;

// The menu bar of the window. It works on the document that is shown at the moment; what can't be
// done now is disabled before a menu opens, and does nothing by its key either.
class KXMainMenuController {
public:
    explicit KXMainMenuController(QMenuBar* menuBar);

    KXMenu& addMenu(QMenuBar* menuBar, const char* title); // at the end

private:
    using Action = std::function<void(KXDocument&)>;
    using Validation = std::function<bool(KXDocument&, KXSuperMenuItem*)>;

    static void addCommands(KXMenu& menu, std::initializer_list<KXUIMark> marks); // -1: a line
    static KXSuperMenuItem* addItem(KXMenu& menu, const char* title, Action action,
        Validation validate = {}, const KXUnicodeValues& key = {});

    static void fillFileMenu(KXMenu& menu);
    static void fillImageMenu(KXMenu& menu);
    static void fillToolsMenu(KXMenu& menu);
    static void fillViewMenu(KXMenu& menu);
    static void addPanelItems(KXMenu& menu);
    static void fillHelpMenu(KXMenu& menu);

    std::vector<std::shared_ptr<KXMenu>> m_menus;
};
