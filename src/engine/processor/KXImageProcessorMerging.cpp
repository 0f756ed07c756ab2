#include "processor/KXImageProcessor.h"

#include "layers/TextureFile.h"
#include "processor/merging.h"
#include "time/KXDelayedCall.h"

#include <QFileInfo>

enum LeaveState { All, Shown, Stamped, Rasterized };

void KXImageProcessor::mergeLayersWithIndexes(
    const QList<int>& indexes, int leaveState, std::function<void()> completion)
{
    std::vector<int> merged;
    for (int index : indexes)
        if (index >= 0 && index < int(m_layers.size())
            && (leaveState != Shown || m_layers[index]->isEnabled()))
            merged.push_back(index);
    std::sort(merged.begin(), merged.end());
    if (merged.empty()) {
        if (completion)
            callLater(0, completion);
        return;
    }

    const QString path
        = m_historyManager ? m_historyManager->newTexturePathWithExtension("tif") : QString();
    const auto layer
        = std::make_shared<LayerState>(*makeLayer(m_layers[merged.back()]->name())->snapshot());
    auto operation = std::make_shared<KXOperation>(
        "merge", [layer, path, merged, leaveState, picture = snapshot()](KXOperation&) {
            PictureFile file = mergedLayers(*picture, merged, leaveState == Stamped);
            if (!path.isEmpty() && writeTexture(file.pixels, path))
                layer->textureName = QFileInfo(path).fileName();
            layer->source = Source::fromFile(std::move(file));
        });
    operation->completionBlock = m_guard([=, this](KXOperation&) {
        replaceByMerged(merged, std::make_shared<KXLayer>(layer), leaveState == Stamped);
        if (completion)
            completion();
    });
    m_loads.addOperation(std::move(operation));
}

void KXImageProcessor::replaceByMerged(
    const std::vector<int>& indexes, const Layer& merged, bool keepsThem)
{
    willChange("Merge Layers");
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
