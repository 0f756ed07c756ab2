#pragma once

#include "document/KXDocument.h"

// As long as it lives, Undo, Redo and History work on the tool's own steps: those of the picture
// that the tool changes.
class ToolHistory {
public:
    template <class Picture>
    ToolHistory(const std::shared_ptr<KXDocument>& document,
        const std::shared_ptr<Picture>& picture, const QString& firstStep)
        : m_document(document)
        , m_restore(
              [picture, former = picture->historyManager()] { picture->setHistoryManager(former); })
    {
        const auto steps = makeSteps(firstStep);
        picture->setHistoryManager(steps);
        document->setAlternateHistoryManager(steps);
    }
    ~ToolHistory();
    ToolHistory(const ToolHistory&) = delete;
    ToolHistory& operator=(const ToolHistory&) = delete;

private:
    static KXDocument::History makeSteps(const QString& firstStep);

    const std::shared_ptr<KXDocument> m_document;
    const std::function<void()> m_restore; // what the picture had before
};

void takeAllStepsBack(KXDocument& document); // of the tool in use, if it has its own
