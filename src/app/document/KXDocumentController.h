#pragma once

#include "document/KXDocument.h"
#include "document/RecentFiles.h"

// Makes documents of what is opened, wherever it comes from, and ends the program. There is one
// object, made by main().
class KXDocumentController {
public:
    using Document = std::shared_ptr<KXDocument>;

    KXDocumentController();
    virtual ~KXDocumentController();
    static KXDocumentController* sharedDocumentController();

    void applicationWillFinishLaunching();

    const std::vector<Document>& documents() const { return m_documents; }
    Document currentMainModel() const; // the first one; null without any

    // ---- opening

    void openDocument(); // asks for files
    void openFiles(const QStringList& paths); // from the desktop, the command line or a drop
    virtual void handleOpenDocumentsWithContentOfUrls(const QList<QUrl>& urls) = 0;
    void openPictureOfHost(); // or the state of its editing that the host has kept
    Document openUntitledDocumentAndDisplay(); // the start screen
    bool canOpenFiles(const QList<QUrl>& urls) const; // by a drop on the window
    // Not for a host program, nor while the first-run tour or the merge dialog is shown.
    bool canOpenDocument() const;

    RecentFiles recentFiles;

    // ---- the file of the current document, or its photograph

    QString showInFinderFilePath() const; // empty when there is none
    void showInFinder();

    // ---- closing

    void removeDocument(const KXDocument* document); // called by the document itself
    void closeAllDocuments() { closeAllDocumentsExcept(nullptr); } // without a question
    void closeFailedDocument(const Document& document); // the start screen takes its place

    // Asks about each document with changes, until one is to stay.
    void askToCloseDocuments(std::function<void(bool mayClose)> answer);

    void quit(); // after what is being written; asks first
    void handleQuitEvent(); // from outside: an open question gives way

protected:
    Document emptyDocument(); // in the window; the present one where it has no picture
    void closeAllDocumentsExcept(const Document& document);
    void noteOpened(const KXDocument& document); // the next search begins there
    QWidget* currentWindow() const;

private:
    void openKeptStateOfHost();
    void openURLs(const QList<QUrl>& urls);
    void importLooks(const QList<QUrl>& urls, std::function<bool(const QUrl& url)> import);
    void quitAfterWork();
    void terminate();

    std::vector<Document> m_documents;
    bool m_isAskingToQuit = false;
    KXObservers m_endOfWork;
    KXGuard m_guard;
};
