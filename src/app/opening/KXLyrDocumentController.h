#pragma once

#include "document/KXDocumentController.h"
#include "document/KXLyrDocument.h"

struct DocumentPackage;

// Opens what the user brings and ends the program; main() makes the one object. Each picture takes
// the place of the one before, after a question about its changes. Where none comes, because it is
// damaged or the user cancels, the one before is back.
//
// The road of opened files: they gather for a moment, since a desktop may hand over the exposures
// of a scene one by one (openFiles); are looked at once (lookAtFiles); get the window when the
// picture before may go (replaceDocuments); are merged as the user likes (askHowToMerge); and load
// (doOpenDocumentWithURLs).
class KXLyrDocumentController : public KXDocumentController {
public:
    using Document = std::shared_ptr<KXLyrDocument>;

    ~KXLyrDocumentController() override;

    const std::vector<Document>& documents() const { return m_documents; }
    Document currentMainModel() const; // the first one; null without any

    // The beginning of the program, with these files. The tour for new users comes before them.
    void start(const QStringList& paths);

    // ---- opening

    void openDocument() override;
    void openFiles(const QStringList& paths) override;
    bool canOpenFiles(const QList<QUrl>& urls) const override;
    bool canOpenDocument() const override;
    bool hasFilesToOpen() const override { return !m_filesToOpen.isEmpty(); }
    void openPictureOfHost(); // or the state of its editing that the host has kept
    Document openUntitledDocumentAndDisplay(); // the start screen
    // Merges them in the current document; one alone is just opened.
    void doOpenDocumentWithURLs(
        const QList<QUrl>& urls, std::shared_ptr<KXHDRSettings> hdrSettings);

    // Calls this as soon as the start screen or a picture stands and nothing else is going on.
    void whenNothingIsAsked(std::function<void(QWidget* window)> f);

    // ---- closing

    // Asks about each document with changes, until one is to stay.
    void askToCloseDocuments(std::function<void(bool mayClose)> answer);
    void closeAllDocuments() { closeAllDocumentsExcept(nullptr); } // without a question
    void closeDocument() override;
    bool canCloseDocument() const override;
    void quit() override;
    void handleQuitEvent(); // from outside: an open question gives way

private:
    void gather(const QList<QUrl>& urls);
    bool isOnItsWay(const QUrl& url) const;
    bool isBusy() const;
    void lookAtFiles();
    void refuse(const KXAlert& reason);
    void replaceDocuments(std::function<void(const Document& document)> show);
    Document emptyDocument();
    void askHowToMergeIn(const Document& document, const QList<QUrl>& urls);
    void mergeAsUsual(); // without a question
    void load(const Document& document);
    void endFailedLoad(const Document& document);
    void cancelMerge();
    void returnToPictureBefore(const Document& failed); // or to the start screen

    void openPackage(const QUrl& url);
    void showPackage(const Document& document, const QUrl& url, const DocumentPackage& package);
    void openKeptStateOfHost();

    void close(const Document& document);
    void closeAllDocumentsExcept(const Document& document);
    void quitAfterWork();
    void takeBackDontSave();
    void terminate();
    QWidget* currentWindow() const;

    std::vector<Document> m_documents;
    QList<QUrl> m_filesToOpen, m_filesToMerge; // on their way; those of the merge dialog
    KXDelayedCall m_lobby; // while files gather
    bool m_isAskingToQuit = false;
    bool m_isQuitCalledOff = false; // by files that came since
    std::function<void()> m_takeBackDontSave; // if the picture comes back after all
    KXObservers m_endOfWork, m_endOfMerge;
    KXGuard m_guard;
};
