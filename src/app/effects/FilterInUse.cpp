#include "effects/FilterInUse.h"

#include "commands/KXUIReaction.h"
#include "document/KXDocument.h"

void FilterInUse::leaveMode(KXDocument& document)
{
    document.reaction()->reactionMark(KXUIIdEscReaction);
}

FilterInUse::FilterInUse(const std::shared_ptr<KXDocument>& document, const KXWeak<KXLayer>& filter,
    std::function<void(KXDocument&)> leave)
{
    const auto check = [=, this, weakDocument = KXWeak<KXDocument>(document)] {
        const auto active = weakDocument->imageProcessor()->activeLayer();
        if (active->isEqualToLayerOrItsAncestors(filter.lock()))
            return;
        // Not at once: the history may be restoring a step.
        m_leave.start(0, [=] { leave(*weakDocument.lock()); });
    };
    const auto picture = document->imageProcessor();
    m_observers.add(kKXImageProcessorStateDidChange, picture, check);
    m_observers.add(kKXImageProcessorActiveLayerDidChange, picture, check);
}
