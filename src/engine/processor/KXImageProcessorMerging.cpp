#include "processor/KXImageProcessor.h"

#include "looks/KXWorkspaceService.h"
#include "pictures/PictureMemory.h"
#include "processor/merging.h"
#include "resources/KXSLocalization.h"
#include "retouch/resultLayer.h"
#include "time/KXDelayedCall.h"

static constexpr const char* stepNames[] = {
    "Merge All Layers", "Merge All Visible Layers", "Create New Stamped Layer", "Layer: Rasterize"};

static Result<KXLayer::Ref> mergedLayer(const Merge& merge, const QString& path)
{
    try {
        Result<PictureFile> pixels = merge.pixels();
        return pixels ? layerWithPicture(std::move(*pixels), path) : pixels.error();
    } catch (const std::exception& error) { // the memory doesn't hold it
        return failureFrom(error);
    }
}

// The name by which the photographer knows the picture.
static QString nameOfMerged(const Merge& merge)
{
    if (merge.leaveState == LeaveState::Stamped)
        return localized("Stamped Layer");
    const int named = merge.place == 0 ? merge.merged.front() : merge.merged.back();
    return merge.picture->layers[named]->name;
}

// With filters to go on with, like any new image layer.
static KXLayer::Ref finishedLayer(const KXLayer& merged, const Merge& merge)
{
    const auto state = std::make_shared<LayerState>(*merged.snapshot());
    state->name = nameOfMerged(merge);
    if (merge.leaveState == LeaveState::Rasterized) {
        const LayerState& former = *merge.picture->layers[merge.merged.front()];
        state->isEnabled = former.isEnabled;
        state->amount = former.amount;
        state->blendMode = former.blendMode;
        state->mask = former.mask;
    }
    const auto layer = std::make_shared<KXLayer>(state);
    layer->developLayer(); // there from the beginning, so that no step of the history lacks it
    layer->setWorkspace(KXWorkspaceService::loadDefaultWorkspace());
    return layer;
}

void KXImageProcessor::mergeLayersWithIndexes(const QList<int>& indexes, LeaveState leaveState,
    std::function<void(const Result<>& merged)> completion)
{
    const auto merge = std::make_shared<Merge>(snapshot(), indexes, leaveState);
    if (merge->merged.empty())
        return callLater(0, [completion] { completion({}); });

    const QString path
        = m_historyManager ? m_historyManager->newTexturePathWithExtension("tif") : QString();
    const auto layer = std::make_shared<Result<Layer>>();
    auto operation = std::make_shared<KXOperation>(
        "merge", [=](KXOperation&) { *layer = mergedLayer(*merge, path); });
    operation->completionBlock = m_guard([=, this](KXOperation&) {
        if (!*layer)
            return completion(layer->error());
        if (snapshot()->layers != merge->picture->layers)
            return completion(Failure{localized("The layers were changed meanwhile.")});
        replaceByMerged(*merge, finishedLayer(***layer, *merge));
        completion({});
    });
    m_loads.addOperation(std::move(operation));
}

void KXImageProcessor::replaceByMerged(const Merge& merge, const Layer& layer)
{
    willChange(stepNames[int(merge.leaveState)]);
    if (merge.leaveState != LeaveState::Stamped)
        for (auto index = merge.merged.rbegin(); index != merge.merged.rend(); ++index) {
            m_layers[*index]->setOwner(nullptr);
            m_layers.erase(m_layers.begin() + *index);
        }
    layer->setOwner(this);
    m_layers.insert(m_layers.begin() + merge.place, layer);
    if (m_editedLayer)
        setEditedLayer(canEditLayer(layer) ? layer : nullptr);
    if (merge.place == 0)
        post(kKXImageProcessorIninitialLayerUpdated);
    setActiveLayer(layer);
    layersDidChange(true);
}
