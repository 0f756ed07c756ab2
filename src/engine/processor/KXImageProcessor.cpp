#include "processor/KXImageProcessor.h"

#include "layers/PictureChange.h"
#include "notifications/KXNotification.h"
#include "rendering/Grid.h"

KXImageProcessor::KXImageProcessor() = default;

KXImageProcessor::~KXImageProcessor() { m_loadStop.request_stop(); }

// ---- news

void KXImageProcessor::post(const char* name)
{
    if (m_notifies)
        postNotificationName(name, this);
}

void KXImageProcessor::postStateChange(const char* kind) { didChange({.kind = kind}); }

void KXImageProcessor::willChange(const QString& stepName, const QString& joinKey)
{
    if (m_historyManager && isLoaded())
        m_historyManager->willChange(stepName, joinKey);
}

void KXImageProcessor::didChange(const StateChange& change)
{
    m_state = nullptr;
    if (!m_notifies)
        return;
    if (m_editedLayer && !m_editedLayer->owner()) // a filter that a look has replaced
        setEditedLayer(nullptr);
    postNotificationName(kKXImageProcessorStateDidChange, this, change);
}

void KXImageProcessor::setNeedsDisplay() { didChange(); }

// ---- the picture

QSizeF KXImageProcessor::imageSize() const
{
    return m_crop && !m_crop->isIdentity() ? m_crop->cropRect().size() : m_canvasSize;
}

QSizeF KXImageProcessor::uprightImageSize() const
{
    return m_orientation > 4 ? imageSize().transposed() : imageSize();
}

void KXImageProcessor::setOrientationSilent(int orientation)
{
    m_orientation = orientation;
    m_state = nullptr;
}

static void keepPlaces(const KXLayer& layer, const Place& before, const Place& after)
{
    for (const auto& effect : layer.effects())
        if (effect->parent().get() == &layer) // steps list it again
            effect->keepPlace(before, after);
    const bool hasOwnOrientation = layer.snapshot()->isTextureUpright; // and so has its lens
    for (const KXLayer::Ref& filter : layer.subLayers())
        if (!hasOwnOrientation || !filter->kind().isDevelopment)
            keepPlaces(*filter, before, after);
}

// Observers may render at once, so all is changed before they hear of it.
void KXImageProcessor::changeView(const std::function<void()>& change)
{
    const auto place = [this] { return Grid(*snapshot(), {1, 1}).place; };
    const PictureChange places(this);
    const Place before = place();
    change();
    m_state = nullptr;
    const Place after = place();
    for (const Layer& layer : m_layers)
        keepPlaces(*layer, before, after);
    m_state = nullptr;
}

void KXImageProcessor::rotateFlip(Turn turn)
{
    static constexpr int next[4][8] = {// for the orientations 1 to 8
        {8, 5, 6, 7, 4, 1, 2, 3}, {6, 7, 8, 5, 2, 3, 4, 1}, {2, 1, 4, 3, 6, 5, 8, 7},
        {4, 3, 2, 1, 8, 7, 6, 5}};
    static constexpr const char* names[]
        = {"Rotate Left", "Rotate Right", "Flip Horizontal", "Flip Vertical"};
    willChange(names[int(turn)]);
    changeView([&] { m_orientation = next[int(turn)][m_orientation - 1]; });
    post(kKXImageProcessorImageOrientationDidChange);
    postStateChange(kKXImageProcessorImageOrientationDidChange);
}

void KXImageProcessor::setCropDescription(const std::optional<HWNCropDescription>& crop)
{
    if (crop != m_crop)
        willChange("Crop");
    post(kKXImageProcessorCropDescriptionWillChange);
    m_originals.cropped = nullptr;
    changeView([&] { m_crop = crop; });
    post(kKXImageProcessorCropDescriptionDidChange);
    postStateChange(kKXImageProcessorCropDescriptionDidChange);
}

// ---- snapshots

PictureState::Ref KXImageProcessor::snapshot() const
{
    if (m_state)
        return m_state;
    auto state = std::make_shared<PictureState>();
    for (const Layer& layer : m_layers) {
        if (layer == m_activeLayer)
            state->activeLayer = int(state->layers.size());
        state->layers.push_back(layer->snapshot());
    }
    state->orientation = m_orientation;
    state->canvasSize = m_canvasSize;
    state->crop = m_crop;
    state->unknown = m_unknown;
    if (m_photograph && m_photograph->id != state->layers.front()->id)
        state->photograph = m_photograph;
    return m_state = state;
}

void KXImageProcessor::setHistoryManager(std::shared_ptr<KXHistoryManager> manager)
{
    m_historyManager = std::move(manager);
    if (m_historyManager)
        m_historyManager->setDelegate(weak_from_this());
}

std::shared_ptr<TextureCache> KXImageProcessor::copiedFiles() const
{
    return m_historyManager ? m_historyManager->copiedFiles() : nullptr;
}

void KXImageProcessor::restoreHistorySnapshot(PictureState::Ref picture)
{
    const bool hasOtherCrop = picture->crop != m_crop;
    const bool isTurned = picture->orientation != m_orientation;
    if (hasOtherCrop)
        post(kKXImageProcessorCropDescriptionWillChange);
    bool hasOtherList = false;
    {
        const PictureChange change(this); // its notices go out when everything is restored
        hasOtherList = restoreLayers(*picture);
        m_orientation = picture->orientation;
        m_crop = picture->crop;
        m_unknown = picture->unknown;
        m_state = nullptr;
    }
    if (hasOtherCrop) {
        m_originals.cropped = nullptr;
        post(kKXImageProcessorCropDescriptionDidChange);
    }
    if (isTurned)
        post(kKXImageProcessorImageOrientationDidChange);
    if (hasOtherList) {
        post(kKXImageProcessorLayersListDidChange);
        post(kKXImageProcessorLayersArrangementDidChange);
    }
    didChange();
}

// What still exists stays the same object. True when the list is another one.
bool KXImageProcessor::restoreLayers(const PictureState& picture)
{
    std::vector<Layer> layers;
    bool comesBack = false;
    for (const LayerState::Ref& state : picture.layers) {
        const auto found = std::find_if(m_layers.begin(), m_layers.end(),
            [&](const Layer& layer) { return layer->id() == state->id; });
        comesBack |= found == m_layers.end();
        layers.push_back(found == m_layers.end() ? std::make_shared<KXLayer>(state) : *found);
        layers.back()->setOwner(this);
        layers.back()->restore(state);
    }
    for (const Layer& layer : m_layers)
        if (std::find(layers.begin(), layers.end(), layer) == layers.end())
            layer->setOwner(nullptr);
    const bool isOther = layers != m_layers;
    const bool hasOtherBottom = initialLayer() != layers.front();
    m_layers = std::move(layers);
    m_layerCount = m_layers.size();

    if (hasOtherBottom)
        post(kKXImageProcessorIninitialLayerUpdated);
    if (m_editedLayer && !m_editedLayer->owner())
        setEditedLayer(nullptr);
    // A layer that has come back is worked on again, if it was before.
    if (comesBack || std::find(m_layers.begin(), m_layers.end(), m_activeLayer) == m_layers.end()) {
        m_activeLayer = m_layers[picture.activeLayer];
        post(kKXImageProcessorActiveLayerDidChange);
    }
    return isOther;
}

// ---- display

void KXImageProcessor::setShowMask(bool show)
{
    if (show == m_showMask)
        return;
    m_showMask = show;
    post(kKXImageProcessorMaskVisibilityDidChange);
}
