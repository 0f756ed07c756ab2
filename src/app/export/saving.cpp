#include "export/saving.h"

#include "defaults/KXUserDefaults.h"
#include "document/KXCommonHelper.h"
#include "document/savingKeys.h"
#include "export/KXExportDocumentAccessoryController.h"
#include "export/newFiles.h"
#include "resources/KXSLocalization.h"

using Document = std::shared_ptr<KXDocument>;

static constexpr char warningKey[] = "KXSaveWarningWasShowKey";

// Once in the life of the program: its documents are nothing that others could open.
static void explainDocuments(QWidget* window, std::function<void(bool goesOn)> answer)
{
    KXUserDefaults& defaults = KXUserDefaults::standardUserDefaults();
    if (defaults.boolForKey(warningKey))
        return answer(true);
    defaults.setObject(true, warningKey);
    defaults.synchronize();
    const KXAlert notice{localized("Important notice!"),
        localized("\"Save As...\" will save your image as .%@ (<AppName> native format). This will "
                  "save the progress, all layers separately and will let you continue editing the "
                  "same image.\n\nIf you are finished with editing and want to keep the file as it "
                  "is, go to \"Export\" and save image in traditional format (.png, .tiff, .jpeg, "
                  "etc).")
            .replace("%@", KXCommonHelper::documentExtension()),
        {localized("Continue"), localized("Cancel")}};
    KXDialogs::shared().alert(
        notice, window, [=](KXAlertAnswer choice) { answer(choice.button == 0); });
}

// A document keeps its form. One that was renamed elsewhere is written like a new one.
static bool isKeptAsOneFile(const QUrl& url)
{
    const QFileInfo present(url.toLocalFile());
    return present.exists() ? present.isFile()
                            : KXUserDefaults::standardUserDefaults().boolForKey(winCompatibleKey);
}

static void write(const Document& document, const QUrl& url, bool isOneFile, const Saved& answer)
{
    document->saveToURL(url, isOneFile, [=](const Result<>& written) {
        if (written)
            return answer(true);
        const KXAlert problem{localized("The document could not be saved."), written.error().text};
        KXDialogs::shared().alert(
            problem, document->appState()->currentWindow, [=](KXAlertAnswer) { answer(false); });
    });
}

static void askWhereToSave(const Document& document, const Saved& answer)
{
    const auto accessory = std::make_shared<KXExportDocumentAccessoryController>();
    accessory->setMainModel(document);
    const auto panel = std::make_shared<KXFilePanel>();
    panel->saves = true;
    panel->allowedFileTypes = {KXCommonHelper::documentExtension()};
    panel->nameFieldString = document->nameOfWork();
    panel->directory = folderForNewFiles(*document).toLocalFile();
    panel->accessoryView = accessory->view();
    KXDialogs::shared().filePanel(panel, document->appState()->currentWindow, [=](bool isChosen) {
        (void)accessory; // whose view was in the panel until now
        if (!isChosen)
            return answer(false);
        rememberFolderOfNewFile(panel->URLs.front());
        const bool isOneFile = KXUserDefaults::standardUserDefaults().boolForKey(winCompatibleKey);
        write(document, panel->URLs.front(), isOneFile, answer);
    });
}

// On a share, or where a program keeps the files of two computers alike, another one may be there.
static void saveInPlace(const Document& document, const Saved& answer)
{
    const QUrl url = document->fileURL();
    const auto replace = [=] { write(document, url, isKeptAsOneFile(url), answer); };
    if (!document->isFileOfOthers())
        return replace();
    const KXAlert question{localized("“%1” has been changed elsewhere.").arg(url.fileName()),
        localized("Save your document under another name to keep both versions."),
        {localized("Save As..."), localized("Cancel"), localized("Replace")}};
    KXDialogs::shared().alert(
        question, document->appState()->currentWindow, [=](KXAlertAnswer choice) {
            if (choice.button == 0)
                askWhereToSave(document, answer);
            else
                choice.button == 2 ? replace() : answer(false);
        });
}

static void save(const Document& document, bool asksWhere, const Saved& answer)
{
    const auto saveInHandMode = [=](bool isInHandMode) {
        if (!isInHandMode || !document->documentLoaded())
            return answer(false);
        asksWhere ? askWhereToSave(document, answer) : saveInPlace(document, answer);
    };
    explainDocuments(document->appState()->currentWindow, [=](bool goesOn) {
        goesOn ? document->applyChangesBeforeAction(saveInHandMode) : answer(false);
    });
}

void saveDocument(const Document& document, Saved answer)
{
    save(document, document->fileURL().isEmpty(), answer);
}

void saveDocumentAs(const Document& document, Saved answer) { save(document, true, answer); }
