// How documents and the program end.

#include "export/saving.h"
#include "hosts/KXSPluginModeManager.h"
#include "hosts/KXVelFrameworkPluginModeService.h"
#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "opening/KXLyrDocumentController.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "tables/KXMode.h"
#include "tables/KXUIMark.h"
#include "time/threads.h"

#include <QApplication>

void KXLyrDocumentController::close(const Document& document)
{
    std::erase(m_documents, document);
    document->close();
}

void KXLyrDocumentController::closeAllDocumentsExcept(const Document& document)
{
    const std::vector<Document> documents = m_documents;
    for (const Document& each : documents) {
        if (each != document)
            close(each);
    }
}

void KXLyrDocumentController::askToCloseDocuments(std::function<void(bool mayClose)> answer)
{
    endTyping(currentWindow()); // the number is a change too
    const auto inTool = std::ranges::find_if(m_documents, [](const Document& document) {
        return belongsTo(document->appState()->currentMode(), ModeFamily::Tool);
    });
    if (inTool != m_documents.end()) // which makes its step only when it is left
        return (*inTool)->applyChangesBeforeAction(m_guard([=, this](bool isInHandMode) {
            if (isInHandMode)
                askToCloseDocuments(answer);
            else
                answer(false);
        }));

    const auto edited = std::ranges::find_if(
        m_documents, [](const Document& document) { return document->hasChanges(); });
    if (edited == m_documents.end())
        return answer(true);

    const Document document = *edited;
    const bool isPluginMode = KXSPluginModeManager::sharedManager().isPluginMode();
    const KXAlert question{
        localized("Do you want to save the changes to \"%1\"?").arg(document->displayName()),
        localized("They will be lost if you don't save them."),
        {localized(isPluginMode ? "Apply" : "Save"), localized("Cancel"), localized("Don't Save")}};
    KXDialogs::shared().alert(question, currentWindow(), m_guard([=, this](KXAlertAnswer choice) {
        const QString chosen = question.buttons.value(choice.button);
        if (chosen == localized("Save"))
            return saveDocument(document, m_guard([=, this](bool isSaved) {
                isSaved ? askToCloseDocuments(answer) : answer(false);
            }));
        if (chosen != localized("Don't Save"))
            answer(false);
        if (chosen == localized("Apply")) // ends the program itself
            KXVelFrameworkPluginModeService::applyPluginWithDocument(document);
        if (chosen != localized("Don't Save"))
            return;
        m_takeBackDontSave = [history = std::weak_ptr(document->pictureHistory()),
                                 saved = document->pictureHistory()->lastSavedLevel()] {
            if (const auto kept = history.lock())
                kept->setLastSavedLevel(saved);
        };
        document->resetChanges();
        askToCloseDocuments(answer);
    }));
}

// What runs below a sheet gets to its end, or has a button to cancel it.
bool KXLyrDocumentController::canCloseDocument() const
{
    const Document document = currentMainModel();
    if (!document || KXProgress::isProgressActive(currentWindow()))
        return false;
    const quint64 mode = document->appState()->currentMode();
    return mode == KXModeHDRMerge || !belongsTo(mode, ModeFamily::Waiting);
}

// The merge dialog, and a host program that waits for an answer, have a Cancel of their own.
void KXLyrDocumentController::closeDocument()
{
    if (!canCloseDocument())
        return;
    const Document document = currentMainModel();
    if (document->appState()->isCurrentMode({KXModeHDRMerge}))
        document->reactionMark(KXUIIdCancelHDR);
    else if (KXSPluginModeManager::sharedManager().isPluginMode())
        document->reactionMark(KXUIIdPluginCancel);
    else
        replaceDocuments([this](const Document& empty) {
            closeAllDocumentsExcept(empty);
            openUntitledDocumentAndDisplay();
        });
}

void KXLyrDocumentController::takeBackDontSave()
{
    if (const auto takeBack = std::exchange(m_takeBackDontSave, {}))
        takeBack();
}

void KXLyrDocumentController::quit()
{
    m_isQuitCalledOff = false;
    if (std::exchange(m_isAskingToQuit, true))
        return;
    const Document document = currentMainModel();
    if (document && document->documentLoaded() && KXProgress::isProgressActive(currentWindow()))
        return quitAfterWork();
    askToCloseDocuments(m_guard([this](bool mayClose) {
        m_isAskingToQuit = false;
        if (mayClose && !m_isQuitCalledOff)
            return terminate();
        if (!hasFilesToOpen()) // else the answers hold for the picture that comes
            takeBackDontSave();
    }));
}

// A document or a picture on its way to the disk gets there, and a failure is told first.
void KXLyrDocumentController::quitAfterWork()
{
    m_endOfWork.add(KXProgressEndProgressForWindow, currentWindow(), [this] {
        m_endOfWork.clear();
        callLater(0, m_guard([this] {
            m_isAskingToQuit = false;
            if (!m_isQuitCalledOff && !QApplication::activeModalWidget())
                quit();
        }));
    });
}

void KXLyrDocumentController::terminate()
{
    auto& host = KXSPluginModeManager::sharedManager();
    if (host.isPluginMode())
        return host.cancelEditImage(); // the host waits for an answer
    QCoreApplication::exit();
}

void KXLyrDocumentController::handleQuitEvent()
{
    QWidget* question = QApplication::activeModalWidget();
    if (question)
        question->close();
    callLater(question ? 0.5 : 0, m_guard([this] {
        postNotificationName(kKXApplicationWillTerminateNotification);
        quit();
    }));
}
