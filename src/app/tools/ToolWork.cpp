#include "tools/ToolWork.h"

#include "dialogs/KXDialogs.h"
#include "document/addLayerAboveAll.h"
#include "document/failures.h"
#include "files/replacing.h"
#include "pictures/PictureMemory.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

#include <QFile>

ToolWork::ToolWork(std::shared_ptr<KXDocument> document)
    : m_document(std::move(document))
{
}

ToolWork::~ToolWork() { m_stop.request_stop(); }

void ToolWork::begin(const char* title)
{
    m_hold = m_document->appState()->transitHold();
    m_sheet = KXProgress::progressHold(m_document->appState()->currentWindow, title);
}

void ToolWork::end()
{
    m_sheet = nullptr;
    const auto hold = std::move(m_hold);
}

void ToolWork::beginWithCopy(std::function<void(const KXImageProcessor::Processor& copy)> use)
{
    const auto picture = m_document->imageProcessor();
    picture->setEditedLayer(nullptr);
    begin("Preparing...");
    picture->obtainProcessorWithRasterizedImage(
        m_guard([=, this](const Result<KXImageProcessor::Processor>& copy) {
            if (!copy)
                return endWithoutPicture(copy.error());
            use(*copy);
            end();
        }));
}

void ToolWork::beginLayer(const char* title,
    std::function<Result<KXLayer::Ref>(std::stop_token stop)> make,
    std::function<void(const KXLayer::Ref& layer)> use)
{
    m_stop = {};
    m_hold = m_document->appState()->transitHold();
    m_sheet = KXProgress::progressHold(m_document->appState()->currentWindow, title,
        [stop = m_stop]() mutable { stop.request_stop(); });
    const auto work = [=, stop = m_stop.get_token()]() -> Result<KXLayer::Ref> {
        try {
            return make(stop);
        } catch (const std::exception& error) { // the memory doesn't hold it
            return failureFrom(error);
        }
    };
    performBackgroundBlock(work, m_guard([=, this](const Result<KXLayer::Ref>& layer) {
        if (m_stop.stop_requested()) // maybe while its file was being written
            endWithFailure({renderWasCancelled});
        else if (!layer)
            endWithFailure(layer.error());
        else
            use(*layer);
    }));
}

void ToolWork::endWithoutPicture(const Failure& failure)
{
    const auto state = m_document->appState();
    m_observers.add(kKXTransitEndNotification, state,
        [this, state] { m_leave.start(0, [state] { state->onSubbarApplyOrCancel(false); }); });
    succeeded(failure, "The picture can't be prepared for this tool.", state->currentWindow);
    end();
}

void ToolWork::endWithFailure(const Failure& failure)
{
    const auto state = m_document->appState();
    state->transitCancel();
    m_sheet = nullptr;
    if (failure.text != renderWasCancelled)
        succeeded(failure, "The picture could not be changed.", state->currentWindow);
    end();
}

Result<> ToolWork::keep(
    const KXLayer::Ref& result, const char* stepName, const char* layerName) const
{
    const auto history = m_document->pictureHistory();
    const QString name = '/' + result->historyTextureName();
    const QString file = history->resourcesPath() + name;
    if (!QFile::rename(m_document->alternateHistoryManager()->resourcesPath() + name, file))
        return savingFailure(file, qt_error_string());

    const auto layer = std::make_shared<KXLayer>(result->snapshot());
    addLayerAboveAll(*m_document, layer, stepName, localized(layerName));
    return {};
}

void ToolWork::endWithResult(const KXLayer::Ref& result, std::optional<ToolHistory>& steps,
    const char* stepName, const char* layerName)
{
    if (const Result<> kept = keep(result, stepName, layerName); !kept)
        return endWithFailure(kept.error());
    steps.reset();
    end();
}

bool canKeepResult(KXDocument& document, const QVariant&)
{
    return document.imageProcessor() && document.imageProcessor()->canAddNewLayers();
}
