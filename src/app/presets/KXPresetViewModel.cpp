#include "presets/KXPresetViewModel.h"

#include "looks/KXPresetService.h"

using Observer = KXPresetViewModelObservingProtocol;

KXPresetViewModel::KXPresetViewModel() { observeGroups(); }

void KXPresetViewModel::observeGroups()
{
    for (const auto& group : KXPresetService::loadGroups())
        group->addObserver(this);
}

void KXPresetViewModel::didChangePresetGroupContents(KXPresetGroup*)
{
    m_groupsDidChange.start(0, [this] {
        observeGroups();
        notifyObserversWithSelector(&Observer::presetGroupsDidChange);
    });
}

void KXPresetViewModel::setMainModel(const std::shared_ptr<KXDocument>& document)
{
    m_mainModel = document;
    m_documentObservers.clear();
    if (document) {
        m_documentObservers.add(KXDocumentNotification::didChangeImageProcessor, document,
            [this] { observeProcessor(); });
        m_documentObservers.add(
            KXDocumentNotification::loadCompleted, document, [this] { observeActiveLayer(); });
    }
    observeProcessor();
}

KXImageProcessor::Processor KXPresetViewModel::imageProcessor() const
{
    const auto processor = m_mainModel ? m_mainModel->imageProcessor() : nullptr;
    return processor && processor->isLoaded() ? processor : nullptr;
}

KXImageProcessor::Layer KXPresetViewModel::activeLayer() const
{
    const auto processor = imageProcessor();
    return processor ? processor->activeLayer() : nullptr;
}

QString KXPresetViewModel::selectedPresetUUID() const
{
    const auto layer = activeLayer();
    return layer ? layer->presetUUID() : QString();
}

bool KXPresetViewModel::isRestoring() const
{
    const auto processor = imageProcessor();
    return processor && processor->historyManager()->applyingHistoryLevel();
}

void KXPresetViewModel::observeProcessor()
{
    m_processorObservers.clear();
    if (const auto processor = m_mainModel ? m_mainModel->imageProcessor() : nullptr) {
        m_processorObservers.add(
            kKXImageProcessorActiveLayerDidChange, processor, [this] { observeActiveLayer(); });
        m_processorObservers.add(kKXImageProcessorStateDidChange, processor,
            [this] { notifyObserversWithSelector(&Observer::processorDidUpdate); });
    }
    observeActiveLayer();
}

void KXPresetViewModel::observeActiveLayer()
{
    m_layerObservers.clear();
    if (const auto layer = activeLayer()) {
        const auto presetDidChange
            = [this] { notifyObserversWithSelector(&Observer::layerPresetDidChange); };
        m_layerObservers.add(KXLayerPresetDidSet, layer, presetDidChange);
        m_layerObservers.add(KXLayerPresetDidReset, layer, presetDidChange);
        m_layerObservers.add(kKXImageLayerEffectsAmountDidChange, layer,
            [this] { notifyObserversWithSelector(&Observer::layerPresetAmountDidChange); });
    }
    notifyObserversWithSelector(&Observer::processorDidChangeActiveLayer);
}
