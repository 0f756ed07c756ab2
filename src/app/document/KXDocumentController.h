#pragma once

#include <QStringList>
#include <QUrl>

// Whoever opens what the user brings, as the rooms below know it. There is one in the editor, and
// none where a host program shows a document in a window of its own.
class KXDocumentController {
public:
    KXDocumentController();
    virtual ~KXDocumentController();
    static KXDocumentController* sharedDocumentController();

    virtual void openDocument() = 0; // asks for files
    virtual void openFiles(const QStringList& paths) = 0; // from the desktop, a drop, a menu
    virtual bool canOpenFiles(const QList<QUrl>& urls) const = 0; // by a drop on the window
    // Not for a host program, nor while the first-run tour or the merge dialog is shown.
    virtual bool canOpenDocument() const = 0;
    virtual bool hasFilesToOpen() const { return false; } // they come as soon as nothing is asked

    // Back to the start screen; asks about changes first. Under a host program as its Cancel. Not
    // while something covers the window.
    virtual void closeDocument() { }
    virtual bool canCloseDocument() const { return false; }
    // After what is being written; asks first. Files that come until the last answer call it off.
    virtual void quit() = 0;
};
