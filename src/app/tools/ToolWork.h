#pragma once

#include "layers/KXLayer.h"
#include "tools/ToolHistory.h"

#include <stop_token>

// Slow work of a tool that changes a picture of its own: on the way in, while it is in use, and on
// the way out. Meanwhile the window shows a sheet and a change of mode waits. However it ends, one
// of the functions below gives both back; it comes last, since the next mode may end the tool.
class ToolWork {
public:
    explicit ToolWork(std::shared_ptr<KXDocument> document);
    ~ToolWork();

    void begin(const char* title);
    void end();
    // The way in of tools that change a copy of the finished picture.
    void beginWithCopy(std::function<void(const KXImageProcessor::Processor& copy)> use);
    // Makes a layer on a worker, and hands it over unless that fails or is cancelled.
    void beginLayer(const char* title,
        std::function<Result<KXLayer::Ref>(std::stop_token stop)> make,
        std::function<void(const KXLayer::Ref& layer)> use);

    // There is nothing that the tool could work on: it is left again as soon as it was entered.
    void endWithoutPicture(const Failure& failure);
    // The way out stops, and the tool goes on with all that was done.
    void endWithFailure(const Failure& failure);
    // The layer comes above all others, as one step of the document. It brings the file that the
    // tool's history keeps of it. A failure is one of the above.
    void endWithResult(const KXLayer::Ref& result, std::optional<ToolHistory>& steps,
        const char* stepName, const char* layerName);

private:
    Result<> keep(const KXLayer::Ref& result, const char* stepName, const char* layerName) const;

    const std::shared_ptr<KXDocument> m_document;
    std::shared_ptr<void> m_hold, m_sheet;
    std::stop_source m_stop;
    KXObservers m_observers;
    KXDelayedCall m_leave;
    KXGuard m_guard;
};

bool canKeepResult(KXDocument& document, const QVariant&); // a picture has only so many layers
