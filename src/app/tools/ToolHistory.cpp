#include "tools/ToolHistory.h"

KXDocument::History ToolHistory::makeSteps(const QString& firstStep)
{
    const auto steps = std::make_shared<KXHistoryManager>();
    steps->setShowProgressByDefault(false);
    steps->setFirstHistoryStepName(firstStep);
    return steps;
}

ToolHistory::~ToolHistory()
{
    m_restore();
    m_document->setAlternateHistoryManager(nullptr);
}

void takeAllStepsBack(KXDocument& document)
{
    if (const auto steps = document.alternateHistoryManager())
        steps->setCurrentLevelOfHistory(0);
}
