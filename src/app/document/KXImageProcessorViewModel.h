#pragma once

#include "models/KXAbstractModel.h"
#include "notifications/KXObservers.h"
#include "processor/KXImageProcessor.h"

// The facts of a picture that panels show. A document has another one for each processor.
class KXImageProcessorViewModel : public KXAbstractModel {
public:
    using Layer = std::shared_ptr<KXLayer>;

    explicit KXImageProcessorViewModel(std::shared_ptr<KXImageProcessor> processor);

    std::shared_ptr<KXImageProcessor> processor() const { return m_processor; } // may be null
    Layer activeLayer() const { return m_activeLayer; }
    const std::vector<Layer>& visibleLayers() const { return m_visibleLayers; } // filters in it
    size_t filtersCount() const { return m_visibleLayers.size(); }
    std::shared_ptr<KXExifInfo> exifInfo() const { return m_exifInfo; }

private:
    void setActiveLayer(Layer layer);
    void updateVisibleLayers();
    void updateExifInfo();

    std::shared_ptr<KXImageProcessor> m_processor;
    Layer m_activeLayer;
    std::vector<Layer> m_visibleLayers;
    std::shared_ptr<KXExifInfo> m_exifInfo;
    KXObservers m_processorObservers, m_layerObservers;
};

// What panels may want to hear of it.
class KXImageProcessorObserver : public KXModelObserver {
public:
    virtual void didChangeActiveLayer(KXImageProcessorViewModel*) { }
    virtual void didChangeFiltersCount(KXImageProcessorViewModel*) { }
    virtual void didChangeExifInfo(KXImageProcessorViewModel*) { }
};
