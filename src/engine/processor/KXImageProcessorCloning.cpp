#include "processor/KXImageProcessor.h"

#include "retouch/KXCloneAndStampProcessor.h"
#include "time/threads.h"

void KXImageProcessor::obtainCloneAndStampProcessor(
    std::function<void(std::shared_ptr<KXCloneAndStampProcessor>)> completion)
{
    const PictureState::Ref picture = state();
    performBackgroundBlock([=] { return KXCloneAndStampProcessor::render(picture); },
        [=, history = std::weak_ptr(m_historyManager)](
            const std::optional<StampedPicture>& rendered) {
            completion(rendered
                    ? std::make_shared<KXCloneAndStampProcessor>(picture, *rendered, history)
                    : nullptr);
        });
}
