#include "editors/FilterInUse.h"

#include "commands/KXUIReaction.h"
#include "document/KXDocument.h"

void FilterInUse::leaveMode(KXDocument& document)
{
    KXUIReaction(document).reactionMark(KXUIIdEscReaction);
}

static bool isShown(std::shared_ptr<KXLayer> filter, const std::shared_ptr<KXLayer>& inLayer)
{
    while (filter && filter != inLayer && !filter->isHidden())
        filter = filter->parent();
    return filter == inLayer;
}

FilterInUse::FilterInUse(const std::shared_ptr<KXDocument>& document, const KXWeak<KXLayer>& filter,
    std::function<void(KXDocument&)> leave)
{
    const auto check = [=, this, weakDocument = KXWeak<KXDocument>(document)] {
        if (isShown(filter.lock(), weakDocument->imageProcessor()->activeLayer()))
            return;
        // Not at once: the history may be restoring a step.
        m_leave.start(0, [=] { leave(*weakDocument.lock()); });
    };
    const auto picture = document->imageProcessor();
    m_observers.add(kKXImageProcessorStateDidChange, picture, check);
    m_observers.add(kKXImageProcessorActiveLayerDidChange, picture, check);
}
