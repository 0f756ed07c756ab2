#include "presets/KXThumbnailManager.h"

#include "layers/KXImageEffectID.h"
#include "looks/KXLayerManager.h"
#include "pictures/rectFit.h"
#include "rendering/keys.h"

static constexpr int mapSide = 256; // a larger one takes longer and changes nothing to be seen
static constexpr double secondsToPicture = 0.02;

void KXThumbnailManager::setImageProcessor(const std::shared_ptr<KXImageProcessor>& processor)
{
    if (processor == m_processor)
        return;
    cancelThumbnails();
    m_processor = processor;
    m_picture = nullptr; // a photograph takes much memory
    m_plainPhotograph = {};
    m_thumbnails.clear();
}

void KXThumbnailManager::setSize(QSize pixels) { m_size = pixels; }

QImage KXThumbnailManager::thumbnail(const QString& uuid)
{
    const auto known = m_thumbnails.find(uuid);
    return known == m_thumbnails.end() || known->image.isNull() ? plainPhotograph() : known->image;
}

const QImage& KXThumbnailManager::plainPhotograph()
{
    const KXImage::Ref whole = m_processor ? m_processor->originalCroppedLowResImage() : nullptr;
    const int orientation = m_processor ? m_processor->orientation() : 0;
    auto& plain = m_plainPhotograph;
    if (plain.whole != whole || plain.orientation != orientation) {
        plain = {whole, orientation, {}};
        const QSize size = storedSize(orientation);
        if (whole)
            plain.image = whole->tileForRect(rectFit(whole->size().toSize(), size), size)
                              ->imageByApplyingOrientation(orientation)
                              ->CGImage();
    }
    return plain.image;
}

// ---- one after the other

void KXThumbnailManager::cancelThumbnails()
{
    m_refresh.cancel();
    m_next.cancel();
    m_stop.request_stop();
}

void KXThumbnailManager::updateThumbnails(double delay)
{
    cancelThumbnails();
    m_refresh.start(delay, [this] { refreshThumbnails(); });
}

static bool isNoiseOrSharpness(const std::shared_ptr<const EffectState>& effect)
{
    static const QStringList effects{KXImageEffectID::denoise(),
        KXImageEffectID::denoiseLaplacian(), KXImageEffectID::sharpen()};
    return effects.contains(effect->kind->idForPreset);
}

static LayerState::Ref withoutNoiseAndSharpness(const LayerState::Ref& layer)
{
    const auto changed = std::make_shared<LayerState>(*layer);
    std::erase_if(changed->effects, isNoiseOrSharpness);
    for (LayerState::Ref& subLayer : changed->subLayers)
        subLayer = withoutNoiseAndSharpness(subLayer);
    return changed;
}

void KXThumbnailManager::refreshThumbnails()
{
    if (!m_processor || !m_processor->isLoaded())
        return;
    const auto picture = std::make_shared<PictureState>(*m_processor->snapshot());
    for (LayerState::Ref& layer : picture->layers)
        layer = withoutNoiseAndSharpness(layer);
    m_picture = picture;
    m_checked.clear();
    m_stop = {};
    renderNext();
}

void KXThumbnailManager::renderNext()
{
    if (m_processor->isProcessing()) // the picture itself comes first
        return m_next.start(secondsToPicture, [this] { renderNext(); });
    const KXPresets presets = wantedPresets();
    const auto preset = std::ranges::find_if(
        presets, [this](const auto& wanted) { return !m_checked.contains(wanted->uuid()); });
    if (preset == presets.end())
        return;
    const QString uuid = (*preset)->uuid();
    m_checked.insert(uuid);

    const RenderRequest request = requestWithPreset(*preset);
    const quint64 key
        = joinedKeys(Program(request.picture, Program::Everything, request.mapSide).key(),
            keyOfAll(request.size.width(), request.size.height()));
    if (m_thumbnails[uuid].key == key)
        return m_next.start(0, [this] { renderNext(); }); // a slider may want to move before
    m_renders.add(request, m_guard([=, this](const RenderAnswer& answer) {
        if (request.stop.stop_requested())
            return;
        if (answer.image) {
            const int orientation = request.picture->orientation;
            m_thumbnails[uuid]
                = {key, answer.image->imageByApplyingOrientation(orientation)->CGImage()};
            didUpdate(uuid);
        }
        renderNext();
    }));
}

// ---- what one shows

QSize KXThumbnailManager::storedSize(int orientation) const
{
    return orientation >= 5 ? m_size.transposed() : m_size;
}

// The layer as if a click on the look had changed it.
static LayerState::Ref layerWithPreset(
    const LayerState::Ref& state, const std::shared_ptr<const KXPreset>& preset)
{
    const auto layer = std::make_shared<KXLayer>(state);
    layer->applyLook(KXLayerManager::createLayersWithPreset(preset, layer, true), preset->uuid());
    layer->setEnabled(true);
    layer->setAmount(1);
    layer->setMaskEnabled(false);
    return withoutNoiseAndSharpness(layer->snapshot());
}

RenderRequest KXThumbnailManager::requestWithPreset(
    const std::shared_ptr<const KXPreset>& preset) const
{
    const auto picture = std::make_shared<PictureState>(*m_picture);
    LayerState::Ref& active = picture->layers[picture->activeLayer];
    active = layerWithPreset(active, preset);
    const QSize size = storedSize(picture->orientation);
    return {.picture = picture,
        .region = rectFit(picture->croppedSize().toSize(), size),
        .size = size,
        .mapSide = mapSide,
        .depth = 8,
        .lane = RenderLane::Background,
        .stop = m_stop.get_token()};
}
