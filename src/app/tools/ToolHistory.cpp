#include "tools/ToolHistory.h"

ToolHistory::ToolHistory(const std::shared_ptr<KXDocument>& document,
    const std::shared_ptr<KXImageProcessor>& picture, const QString& firstStep)
    : m_document(document)
    , m_picture(picture)
    , m_former(picture->historyManager())
{
    const auto steps = std::make_shared<KXHistoryManager>();
    steps->setShowProgressByDefault(false);
    steps->setFirstHistoryStepName(firstStep);
    picture->setHistoryManager(steps);
    document->setAlternateHistoryManager(steps);
}

ToolHistory::~ToolHistory()
{
    m_picture->setHistoryManager(m_former);
    m_document->setAlternateHistoryManager(nullptr);
}
