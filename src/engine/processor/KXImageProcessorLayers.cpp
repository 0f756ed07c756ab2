#include "processor/KXImageProcessor.h"

#include "layers/KXMask.h"
#include "layers/filters.h"
#include "resources/KXSLocalization.h"
#include "time/KXDelayedCall.h"

#include <QRandomGenerator>

static constexpr size_t mostLayers = 20;

KXImageProcessor::Layer KXImageProcessor::initialLayer() const
{
    return m_layers.empty() ? nullptr : m_layers.front();
}

void KXImageProcessor::setActiveLayer(const Layer& layer)
{
    if (layer == m_activeLayer
        || std::find(m_layers.begin(), m_layers.end(), layer) == m_layers.end())
        return;
    m_activeLayer = layer;
    m_state = nullptr;
    post(kKXImageProcessorActiveLayerDidChange);
}

void KXImageProcessor::setEditedLayer(const Layer& layer)
{
    if (layer == m_editedLayer)
        return;
    post(kKXImageProcessorEditedLayerWillChange);
    m_editedLayer = layer;
    post(kKXImageProcessorEditedLayerDidChange);
}

// ---- what is possible

bool KXImageProcessor::canAddNewLayers() const { return isLoaded() && m_layerCount < mostLayers; }

bool KXImageProcessor::canAddNewFilters() const { return isLoaded() && m_activeLayer; }

bool KXImageProcessor::canEditLayer(const Layer& layer) const
{
    return layer && layer != initialLayer() && !layer->kind().isDevelopment
        && !layer->kind().isPainted;
}

bool KXImageProcessor::canRemoveLayer(const Layer& layer) const
{
    return layer && layer != initialLayer();
}

bool KXImageProcessor::canDuplicateLayer(const Layer& layer) const { return canRemoveLayer(layer); }

// ---- adding

KXImageProcessor::Layer KXImageProcessor::insertLayer(Layer layer, int index)
{
    if (!isLoaded())
        return nullptr;
    willChange("New Layer");
    const int place = std::clamp(index, 1, int(m_layers.size())); // the picture stays at the bottom
    layer->setOwner(this);
    m_layers.insert(m_layers.begin() + place, layer);
    layersDidChange(true);
    return layer;
}

void KXImageProcessor::layersDidChange(bool listChanged)
{
    m_state = nullptr;
    m_layerCount = m_layers.size();
    if (listChanged)
        post(kKXImageProcessorLayersListDidChange);
    post(kKXImageProcessorLayersArrangementDidChange);
    postStateChange(kKXImageProcessorLayersListDidChange);
}

// A layer with a picture of its own, or one that gets its picture later.
KXImageProcessor::Layer KXImageProcessor::makeLayer(const QString& name, const Source::Ref& source)
{
    const auto state = std::make_shared<LayerState>();
    state->id = QRandomGenerator::global()->generate64();
    state->name = name;
    state->mask = std::make_shared<MaskState>();
    state->source = source;
    return std::make_shared<KXLayer>(state);
}

KXImageProcessor::Layer KXImageProcessor::createLayer()
{
    return createLayerAtIndex(int(m_layers.size()));
}

KXImageProcessor::Layer KXImageProcessor::createLayerAtIndex(int index)
{
    const Layer layer = makeLayer(localized("Layer %1").arg(m_layers.size()));
    layer->setIsAdjustmentLayer(true);
    return insertLayer(layer, index);
}

KXImageProcessor::Layer KXImageProcessor::createImageLayerAtIndex(int index)
{
    return insertLayer(makeLayer(localized("Layer %1").arg(m_layers.size())), index);
}

KXImageProcessor::Layer KXImageProcessor::createOriginalImageLayerAtIndex(
    int index, const QString& withImageName)
{
    if (!isLoaded())
        return nullptr;
    // Without a file of its own it shows the photograph, also when that was merged.
    return insertLayer(makeLayer(withImageName, snapshot()->openedPhotograph().source), index);
}

void KXImageProcessor::readImageLayer(const QString& withLayerName, const QUrl& imageURL,
    bool applyOriginalOrientation, std::function<void(Layer layer, int errorCode)> completion)
{
    const Layer layer = makeLayer(withLayerName);
    layer->setOwner(this); // for the file in the history
    layer->setTextureFromURL(imageURL, applyOriginalOrientation,
        m_guard([=](bool ok, int code) { completion(ok ? layer : nullptr, code); }));
    layer->setOwner(nullptr); // until it is added nothing has changed
}

KXImageProcessor::Layer KXImageProcessor::createSharpenLayerWithLevel(int level, int atIndex)
{
    static constexpr struct {
        double amount, radius;
    } levels[] = {{30, 8}, {55, 9}, {90, 10}};
    if (!isLoaded() || level < 1 || level > 3)
        return nullptr;
    const Layer filter = effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "SharpenAdjustmentLayer", m_activeLayer);
    const auto effect = filter->effects().front();
    effect->parameterWithIdentifier("Amount")->setValue(levels[level - 1].amount);
    effect->parameterWithIdentifier("Radius")->setValue(levels[level - 1].radius);

    const auto state = std::make_shared<LayerState>(*makeLayer(localized("Sharpen"))->snapshot());
    state->isAdjustmentLayer = true;
    state->worksAtOutputSize = true;
    state->subLayers = {filter->snapshot()};
    return insertLayer(std::make_shared<KXLayer>(state), atIndex);
}

void KXImageProcessor::addLayer(const Layer& layer, int toIndex)
{
    if (layer && toIndex > 0)
        insertLayer(layer, toIndex);
}

void KXImageProcessor::moveLayer(Layer layer, int toIndex)
{
    const auto found = std::find(m_layers.begin(), m_layers.end(), layer);
    const int last = int(m_layers.size()) - 1;
    if (found == m_layers.end() || layer == initialLayer() || toIndex < 1 || toIndex > last
        || found - m_layers.begin() == toIndex)
        return;
    willChange("Move Layer");
    m_layers.erase(found);
    m_layers.insert(m_layers.begin() + toIndex, layer);
    layersDidChange(false);
}

// A copy that the history takes for another layer: it gets new IDs, and so do its sub-layers.
static LayerState::Ref withNewIdentity(const LayerState& layer)
{
    const auto copy = std::make_shared<LayerState>(layer);
    copy->id = QRandomGenerator::global()->generate64();
    for (LayerState::Ref& subLayer : copy->subLayers)
        subLayer = withNewIdentity(*subLayer);
    return copy;
}

void KXImageProcessor::duplicateLayer(const Layer& layer)
{
    const auto found = std::find(m_layers.begin(), m_layers.end(), layer);
    if (found == m_layers.end() || !canDuplicateLayer(layer))
        return;
    const Layer copy = std::make_shared<KXLayer>(withNewIdentity(*layer->snapshot()));
    insertLayer(copy, int(found - m_layers.begin()) + 1);
    setActiveLayer(copy);
    if (m_editedLayer)
        setEditedLayer(copy);
}

void KXImageProcessor::removeLayer(Layer layer)
{
    if (!layer || layer == initialLayer())
        return;
    if (const Layer parent = layer->parent()) {
        parent->removeLayer(layer);
        if (m_editedLayer && m_editedLayer->belongsTo(layer))
            setEditedLayer(nullptr);
        return;
    }
    const auto found = std::find(m_layers.begin(), m_layers.end(), layer);
    if (found == m_layers.end())
        return;
    willChange("Remove Layer");
    const Layer below = *(found - 1);
    const bool wasEdited = m_editedLayer && m_editedLayer->belongsTo(layer);
    m_layers.erase(found);
    layer->setOwner(nullptr);
    if (layer == m_activeLayer)
        setActiveLayer(below);
    if (wasEdited)
        setEditedLayer(canEditLayer(m_activeLayer) ? m_activeLayer : nullptr);
    layersDidChange(true);
}

KXImageProcessor::Layer KXImageProcessor::getLastTextureLayer() const
{
    const auto found = std::find_if(m_layers.rbegin(), m_layers.rend(),
        [](const Layer& layer) { return layer->isEnabled() && layer->source(); });
    return found == m_layers.rend() ? nullptr : *found;
}

void KXImageProcessor::finishDrawing()
{
    if (m_editedLayer)
        m_editedLayer->mask()->finishDrawing();
}

void KXImageProcessor::finishDrawingInFilter()
{
    if (m_editedLayer && m_editedLayer->parent())
        finishDrawing();
}

const KXIPEffectsProvider* KXImageProcessor::effectsProvider() const
{
    return KXIPEffectsProvider::sharedEffectsProvider();
}
