#include "processor/KXImageProcessor.h"

#include "pictures/PictureMemory.h"
#include "processor/merging.h"
#include "resources/KXSLocalization.h"
#include "retouch/resultLayer.h"
#include "time/KXDelayedCall.h"

enum LeaveState { All, Shown, Stamped, Rasterized };

static constexpr const char* stepNames[] = {
    "Merge All Layers", "Merge All Visible Layers", "Create New Stamped Layer", "Layer: Rasterize"};

// Sorted, without those that the merge leaves out.
static std::vector<int> mergedIndexes(
    const KXLayer::Refs& layers, const QList<int>& indexes, int leaveState)
{
    std::vector<int> merged;
    for (int index = 0; index < int(layers.size()); ++index) {
        const bool isShown = layers[index]->isEnabled() && layers[index]->isActive();
        if (indexes.contains(index) && (leaveState != Shown || isShown))
            merged.push_back(index);
    }
    const bool needsTwo = leaveState == All || leaveState == Shown;
    return needsTwo && merged.size() < 2 ? std::vector<int>() : merged;
}

void KXImageProcessor::mergeLayersWithIndexes(const QList<int>& indexes, int leaveState,
    std::function<void(const Result<>& merged)> completion)
{
    const std::vector<int> merged = mergedIndexes(m_layers, indexes, leaveState);
    if (merged.empty())
        return callLater(0, [completion] { completion({}); });

    const QString path
        = m_historyManager ? m_historyManager->newTexturePathWithExtension("tif") : QString();
    const auto layer = std::make_shared<Result<Layer>>();
    auto operation = std::make_shared<KXOperation>(
        "merge", [layer, path, merged, leaveState, picture = snapshot()](KXOperation&) {
            try {
                *layer
                    = layerWithPicture(mergedLayers(*picture, merged, leaveState == Stamped), path);
            } catch (const std::exception& error) { // the memory doesn't hold it
                *layer = failureFrom(error);
            }
        });
    operation->completionBlock = m_guard([=, this, before = snapshot()](KXOperation&) {
        if (!*layer)
            return completion(layer->error());
        if (snapshot()->layers != before->layers)
            return completion(Failure{localized("The layers were changed meanwhile.")});
        (**layer)->setName(m_layers[merged.back()]->name());
        replaceByMerged(merged, **layer, leaveState);
        completion({});
    });
    m_loads.addOperation(std::move(operation));
}

void KXImageProcessor::replaceByMerged(
    const std::vector<int>& indexes, const Layer& merged, int leaveState)
{
    const bool keepsThem = leaveState == Stamped;
    willChange(stepNames[leaveState]);
    merged->setOwner(this);
    const int place = keepsThem ? indexes.back() + 1 : indexes.front();
    if (!keepsThem)
        for (auto index = indexes.rbegin(); index != indexes.rend(); ++index) {
            m_layers[*index]->setOwner(nullptr);
            m_layers.erase(m_layers.begin() + *index);
        }
    m_layers.insert(m_layers.begin() + place, merged);
    if (m_editedLayer && !m_editedLayer->owner())
        setEditedLayer(nullptr);
    if (place == 0) {
        m_originals.forget();
        post(kKXImageProcessorIninitialLayerUpdated);
    }
    setActiveLayer(merged);
    layersDidChange(true);
}
