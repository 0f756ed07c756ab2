#pragma once

#include "document/KXDocumentController.h"

struct DocumentPackage;
class KXHDRMergeViewController;
struct KXHDRSettings;

// Opens pictures as exposures of one scene: gathers what comes in quick succession, checks it, lets
// the user choose how to merge it, and makes one document of it, which takes the place of all
// others.
class KXLyrDocumentController : public KXDocumentController {
public:
    KXLyrDocumentController();
    ~KXLyrDocumentController() override;

    // Files wait while the window is busy or asks something, as the merge dialog does.
    void handleOpenDocumentsWithContentOfUrls(const QList<QUrl>& urls) override;

    // Merges them in the current document; one alone is just opened.
    void doOpenDocumentWithURLs(
        const QList<QUrl>& urls, std::shared_ptr<KXHDRSettings> hdrSettings);

private:
    bool isOnItsWay(const QUrl& url) const;
    void gather();
    void prepareForHDRLobby();
    void openPackage(const QUrl& url);
    void showPackage(const Document& document, const QUrl& url, const DocumentPackage& package);
    void refuse(const KXAlert& reason);
    void replaceDocuments(std::function<void(const Document& document)> show);

    void showHDRMergeWindow(const Document& document, const QList<QUrl>& urls);
    void enterMergeMode();
    void hdrMergeShow();
    void hdrMergeHide();

    QList<QUrl> m_filesToOpen;
    KXDelayedCall m_lobby; // while files gather
    std::shared_ptr<KXHDRMergeViewController> m_hdrMergeHandler; // while the dialog exists

    KXObservers m_observers;
    KXGuard m_guard;
};
