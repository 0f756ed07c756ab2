#include "processor/KXImageProcessor.h"

#include "retouch/KXCloneAndStampProcessor.h"
#include "time/threads.h"

void KXImageProcessor::obtainCloneAndStampProcessor(
    std::function<void(std::shared_ptr<KXCloneAndStampProcessor>)> completion)
{
    const auto rendered = std::make_shared<std::optional<StampedPicture>>();
    const PictureState::Ref picture = state();
    performBackgroundBlock([=] { *rendered = KXCloneAndStampProcessor::render(picture); },
        [=, history = std::weak_ptr(m_historyManager)] {
            completion(*rendered
                    ? std::make_shared<KXCloneAndStampProcessor>(picture, **rendered, history)
                    : nullptr);
        });
}
