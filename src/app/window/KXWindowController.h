#pragma once

#include "basics/KXWeak.h"
#include "notifications/KXObservers.h"
#include "window/KXMainMenuController.h"

class KXMainViewController;
class KXViewController;
class KXWindow;

// The one window of the program. It shows one document after the other.
class KXWindowController {
public:
    static KXWindowController& sharedWindowController(); // made on first use
    static void endSharedWindowController(); // at the end of the program

    QWidget* window() const;
    QWidget* contentView() const; // below the top bar; what lies over the panels is embedded here
    KXMainViewController& mainView() const { return *m_mainView; }
    KXMenu& addMenu(const char* title); // at the end of the menu bar

    std::shared_ptr<KXDocument> document() const { return m_document.lock(); }
    void setDocument(const std::shared_ptr<KXDocument>& document); // becomes its window
    void bringToFront();

private:
    KXWindowController();
    ~KXWindowController();
    void synchronizeWindowTitleWithDocumentName();

    KXWeak<KXDocument> m_document;
    KXObservers m_documentNews;
    std::shared_ptr<KXViewController> m_topbarController;
    std::shared_ptr<KXMainViewController> m_mainView;
    std::unique_ptr<KXWindow> m_window;
    KXMainMenuController m_menu;
};
