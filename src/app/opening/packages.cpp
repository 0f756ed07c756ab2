// How a kept document opens: from its file, or from what a host program has kept with its picture.

#include "document/DocumentPackage.h"
#include "document/KXLyrValidateURLs.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "opening/KXLyrDocumentController.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

static KXAlert alertFor(const QUrl& url, const Result<>& failure)
{
    return {KXLyrValidateURLs::alertFileCouldNotBeOpened(url).messageText, failure.error().text};
}

void KXLyrDocumentController::openPackage(const QUrl& url)
{
    auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    performBackgroundBlock([=] { return DocumentPackage::read(url.toLocalFile()); },
        m_guard([=, this](const Result<DocumentPackage>& package) mutable {
            sheet = nullptr;
            if (!package)
                return refuse(alertFor(url, package.error()));
            replaceDocuments(
                [=, this](const Document& document) { showPackage(document, url, *package); });
        }));
}

void KXLyrDocumentController::showPackage(
    const Document& document, const QUrl& url, const DocumentPackage& package)
{
    auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    const auto show = [=, this](const Result<>& read) mutable {
        if (read) {
            document->setFileURL(url, package.version);
            document->setDisplayNameWhenUrlOfContents(url);
            load(document);
        }
        sheet = nullptr;
        if (read)
            return;
        returnToPictureBefore(document);
        refuse(alertFor(url, read));
    };
    document->readFromPackage(package, {}, m_guard(show));
}

void KXLyrDocumentController::openPictureOfHost()
{
    const auto& host = KXSPluginModeManager::sharedManager();
    host.psSmartObjectDataExists() ? openKeptStateOfHost() : openFiles(host.pathsToOpen());
}

// Without it the picture is edited from the beginning.
void KXLyrDocumentController::openKeptStateOfHost()
{
    const auto& host = KXSPluginModeManager::sharedManager();
    const auto wrapper = KXFileWrapper::fromSerializedRepresentation(host.smartPressetData());
    const auto package = wrapper ? DocumentPackage::fromFileWrapper(*wrapper)
                                 : Result<DocumentPackage>(wrapper.error());
    if (!package)
        return openFiles(host.pathsToOpen());
    const Document document = emptyDocument();
    const QString picture = host.imagePath();
    document->readFromPackage(*package, picture, m_guard([=, this](const Result<>& read) {
        if (!read)
            return openFiles(KXSPluginModeManager::sharedManager().pathsToOpen());
        document->setDisplayNameWhenUrlOfContents(urlOfPath(picture));
        load(document);
    }));
}
