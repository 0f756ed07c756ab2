#pragma once

#include "basics/KXWeak.h"

#include <QPointer>
#include <QWidget>

#include <memory>

class KXDocument;
class KXViewController;

// The one window of the program. It shows one document after the other.
class KXWindowController {
public:
    static KXWindowController& sharedWindowController(); // made on first use
    static void endSharedWindowController(); // at the end of the program

    QWidget* window() const { return m_window.get(); }
    QWidget* contentView() const; // all of it; what lies over the panels is embedded here

    void setDocument(const std::shared_ptr<KXDocument>& document);
    void synchronizeWindowTitleWithDocumentName();
    void bringToFront();

private:
    KXWindowController();
    ~KXWindowController();

    KXWeak<KXDocument> m_document;
    std::shared_ptr<KXViewController> m_mainView;
    std::unique_ptr<QWidget> m_window;
};
