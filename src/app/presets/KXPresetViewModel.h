#pragma once

#include "document/KXDocument.h"
#include "looks/KXPresetGroup.h"

// What the strip of looks follows: the photograph of a document, the look of its active layer, and
// the store.
class KXPresetViewModel : public KXAbstractModel, public KXPresetGroupModelObservingProtocol {
public:
    KXPresetViewModel();

    void setMainModel(const std::shared_ptr<KXDocument>& document);

    KXImageProcessor::Processor imageProcessor() const; // null until there is a picture
    KXImageProcessor::Layer activeLayer() const; // likewise
    QString selectedPresetUUID() const; // of the look that the active layer has; empty: none
    bool isRestoring() const; // by undo or redo

    void didChangePresetGroupContents(KXPresetGroup*) override;

private:
    void observeGroups();
    void observeProcessor();
    void observeActiveLayer();

    KXWeak<KXDocument> m_mainModel;
    KXObservers m_documentObservers, m_processorObservers, m_layerObservers;
    KXDelayedCall m_groupsDidChange; // once for all that comes together
};

class KXPresetViewModelObservingProtocol : public KXModelObserver {
public:
    virtual void processorDidChangeActiveLayer(KXPresetViewModel*) { } // also the whole picture
    virtual void processorDidUpdate(KXPresetViewModel*) { } // anything in the picture
    virtual void layerPresetDidChange(KXPresetViewModel*) { }
    virtual void layerPresetAmountDidChange(KXPresetViewModel*) { }
    virtual void presetGroupsDidChange(KXPresetViewModel*) { } // looks or groups came or went
};
