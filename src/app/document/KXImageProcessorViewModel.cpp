#include "document/KXImageProcessorViewModel.h"

KXImageProcessorViewModel::KXImageProcessorViewModel(std::shared_ptr<KXImageProcessor> processor)
    : m_processor(std::move(processor))
{
    if (!m_processor)
        return;
    m_processorObservers.add(kKXImageProcessorActiveLayerDidChange, m_processor,
        [this] { setActiveLayer(m_processor->activeLayer()); });
    for (const char* update : {kKXImageProcessorDidUpdate, kKXImageProcessorImageDidLoad})
        m_processorObservers.add(update, m_processor, [this] { updateExifInfo(); });
    setActiveLayer(m_processor->activeLayer());
    updateExifInfo();
}

void KXImageProcessorViewModel::setActiveLayer(Layer layer)
{
    if (layer == m_activeLayer)
        return;
    m_activeLayer = std::move(layer);
    m_layerObservers.clear();
    if (m_activeLayer) {
        const auto update = [this] { updateVisibleLayers(); };
        m_layerObservers.add(kKXLayerEffectDidChanged, m_activeLayer, update);
        m_layerObservers.add(KXLayerDidChangeSublayersNotification, m_activeLayer, update);
    }
    updateVisibleLayers();
    updateExifInfo();
    notifyObserversWithSelector(&KXImageProcessorObserver::didChangeActiveLayer);
}

void KXImageProcessorViewModel::updateVisibleLayers()
{
    const size_t formerCount = filtersCount();
    m_visibleLayers = m_activeLayer ? m_activeLayer->visibleLayers() : std::vector<Layer>();
    if (filtersCount() != formerCount)
        notifyObserversWithSelector(&KXImageProcessorObserver::didChangeFiltersCount);
}

void KXImageProcessorViewModel::updateExifInfo()
{
    if (m_exifInfo == m_processor->exifInfo())
        return;
    m_exifInfo = m_processor->exifInfo();
    notifyObserversWithSelector(&KXImageProcessorObserver::didChangeExifInfo);
}
