#include "document/KXImageOrientationModel.h"

#include "processor/KXImageProcessor.h"

void KXImageOrientationModel::setProcessor(const std::shared_ptr<KXImageProcessor>& processor)
{
    if (processor == m_processor.lock())
        return;
    m_processor = processor;
    m_observers.clear();
    if (processor) {
        m_observers.add(kKXImageProcessorImageOrientationDidChange, processor,
            [this] { notifyObserversWithSelector(&Observer::imageOrientationDidChange); });
    }
}

int KXImageOrientationModel::orientation() const
{
    return m_processor ? m_processor->orientation() : 0;
}
