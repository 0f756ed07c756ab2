#include "rendering/Program.h"

#include "layers/filters.h"
#include "rendering/keys.h"

TileColors Step::colors() const
{
    return kind == Display ? effect->kind->colors : TileColors::Encoded;
}

bool Step::readsMap() const
{
    return kind == Rendering ? picture->isToneMapped : kind == Display && effect->kind->readsMap;
}

Place Step::placeIn(const Place& grid) const
{
    Place place = grid;
    if (atOutputSize)
        place.scale = 1;
    return place;
}

int Step::reach(const Place& grid) const
{
    const bool looksAround = (kind == Scene || kind == Display) && effect->kind->reach;
    return looksAround ? effect->kind->reach(effect->values, placeIn(grid)) : 0;
}

QTransform canvasToPicture(const LayerState& layer, QSize canvas)
{
    const QSize picture = layer.source->info().size;
    if (!layer.affineTransform)
        return QTransform::fromScale(
            double(picture.width()) / canvas.width(), double(picture.height()) / canvas.height());
    const QTransform canvasUp(1, 0, 0, -1, 0, canvas.height());
    const QTransform pictureDown(1, 0, 0, -1, 0, picture.height());
    return canvasUp * layer.affineTransform->inverted() * pictureDown;
}

static bool isDevelopment(const LayerState& filter)
{
    return filter.identifier == developmentFilter().identifier;
}

static const LayerState* developFilter(const LayerState& layer)
{
    for (const LayerState::Ref& filter : layer.subLayers)
        if (isDevelopment(*filter))
            return filter->isEnabled && !filter->isHidden ? filter.get() : nullptr;
    return nullptr;
}

// All effects of a filter and what is in it, each object once.
static void collectEffects(
    const LayerState& filter, std::vector<std::shared_ptr<const EffectState>>& effects)
{
    for (const auto& effect : filter.effects)
        if (std::none_of(effects.begin(), effects.end(),
                [&](const auto& other) { return other->kind == effect->kind; }))
            effects.push_back(effect);
    for (const LayerState::Ref& subLayer : filter.subLayers)
        if (subLayer->isEnabled)
            collectEffects(*subLayer, effects);
}

static const EffectState* warpingEffect(const LayerState& layer)
{
    const LayerState* develop = developFilter(layer);
    if (!develop)
        return nullptr;
    const auto found = std::ranges::find_if(
        develop->effects, [](const auto& effect) { return effect->kind->warp != nullptr; });
    return found == develop->effects.end() ? nullptr : found->get();
}

static std::shared_ptr<const Warp> warpOf(const LayerState& layer, const PictureState& picture)
{
    const EffectState* effect = layer.source ? warpingEffect(layer) : nullptr;
    return effect ? effect->kind->warp(
               effect->values, layer.source->info(), orientationOf(layer, picture.orientation))
                  : nullptr;
}

static bool isMoved(const LayerState& layer, const Warp* warp)
{
    return layer.affineTransform || (warp && !warp->toFrame().isIdentity());
}

bool isMoved(const LayerState& layer, const PictureState& picture)
{
    return isMoved(layer, warpOf(layer, picture).get());
}

cv::Mat coverageOfPicture(const LayerState& layer, QRect part, const PictureState& picture)
{
    Tile tile;
    tile.origin = part.topLeft();
    tile.planes.fill(cv::Mat(part.height(), part.width(), CV_32FC1));
    return layer.source->coverage(
        tile, canvasToPicture(layer, picture.canvasSize), warpOf(layer, picture).get());
}

static QString cameraProfileOf(const std::vector<std::shared_ptr<const EffectState>>& development)
{
    for (const auto& effect : development)
        if (effect->kind->identifier == "VQRLRawDevelopCommonEffect")
            return effect->values.file("Texture");
    return {};
}

Program::Program(PictureState::Ref state, Content content, int side)
    : picture(std::move(state))
    , mapSide(side)
{
    if (content == Photograph && !picture->layers.empty()) {
        addLayer(picture->openedPhotograph(), true, content);
        return;
    }
    bool isFirst = true;
    for (const LayerState::Ref& layer : picture->layers) {
        if (layer->isEnabled)
            addLayer(*layer, isFirst, content);
        isFirst = false;
    }
}

quint64 Program::key() const
{
    if (steps.empty())
        return 0;
    const QSizeF size = picture->croppedSize();
    return joinedKeys(steps.back().key, keyOfAll(size.width(), size.height()));
}

void Program::add(Step step, quint64 key)
{
    // Crop and orientation belong to every key: they tell the effects where they are.
    const quint64 place
        = joinedKeys(keyOf(picture->croppedFromCanvas()), quint64(picture->orientation));
    const bool isNew = steps.empty() || step.kind == Step::Photograph;
    step.picture = m_info;
    step.orientation = m_orientation;
    step.ownKey = joinedKeys(joinedKeys(m_pictureKey, step.kind), key);
    if (step.readsMap())
        step.ownKey = joinedKeys(step.ownKey, quint64(mapSide));
    step.key = joinedKeys(steps.empty() ? place : steps.back().key, step.ownKey);
    step.topKey = joinedKeys(isNew ? place : steps.back().topKey, step.ownKey);
    step.atOutputSize = m_atOutputSize;
    steps.push_back(std::move(step));
}

static Step withOutline(Step step, const Step& photograph)
{
    step.source = photograph.source;
    step.toPicture = photograph.toPicture;
    step.warp = photograph.warp;
    return step;
}

void Program::addLayer(const LayerState& layer, bool isFirst, Content content)
{
    static const PictureInfo noPicture;
    m_info = layer.source ? &layer.source->info() : &noPicture;
    m_orientation = orientationOf(layer, picture->orientation);
    m_pictureKey = layer.source ? joinedKeys(layer.source->revision(), quint64(m_orientation)) : 0;
    m_atOutputSize = layer.worksAtOutputSize;
    if (!layer.source && !layer.isAdjustmentLayer)
        return; // a picture that is missing

    if (isFirst && layer.source) {
        const size_t start = steps.size();
        addPicture(layer, content);
        if (content != Photograph)
            addFilters(layer);
        if (content == Everything && isMoved(layer, steps[start].warp.get()))
            add(withOutline({.kind = Step::Cut}, steps[start]), 0);
        return;
    }
    if (steps.empty())
        add({.kind = Step::Nothing}, 0);
    const size_t start = steps.size();
    if (layer.source) {
        addPicture(layer, content);
    } else {
        add({.kind = Step::Copy}, 0);
        addDevelopment(layer, content);
    }
    addFilters(layer);
    if (!layer.source && steps.size() == start + 1) {
        steps.pop_back(); // no filter does anything
        return;
    }
    if (layer.source)
        steps[start].pictureEnd = steps.size();
    addMix(layer, float(layer.amount), start);
    steps.back().topKey = steps.back().key;
}

// Other values of the effect leave the places of the pixels alone.
static quint64 keyOfWarp(const EffectState& effect)
{
    quint64 key = 0;
    for (const ParameterKind& parameter : effect.kind->parameters)
        if (parameter.bendsLines)
            key = joinedKeys(key, keyOf(effect.values[parameter.identifier.toStdString()]));
    return key;
}

void Program::addPicture(const LayerState& layer, Content content)
{
    Step step{.kind = Step::Photograph, .source = layer.source};
    step.toPicture = canvasToPicture(layer, picture->canvasSize);
    quint64 key = joinedKeys(layer.source->revision(), keyOf(step.toPicture));
    if (const EffectState* effect = content != Photograph ? warpingEffect(layer) : nullptr) {
        step.warp = effect->kind->warp(effect->values, *m_info, m_orientation);
        key = joinedKeys(key, step.warp ? keyOfWarp(*effect) : 0);
    }
    add(std::move(step), key);
    addDevelopment(layer, content);
}

void Program::addDevelopment(const LayerState& layer, Content content)
{
    const LayerState* develop = content != Photograph ? developFilter(layer) : nullptr;
    std::vector<std::shared_ptr<const EffectState>> effects;
    if (develop)
        collectEffects(*develop, effects);

    if (m_info->isSceneLight)
        for (const auto& effect : effects)
            if (effect->kind->prepareForScene)
                addEffect(Step::Scene, effect);
    if (m_info->isSceneLight || m_info->isToneMapped) {
        Step rendering{.kind = Step::Rendering, .cameraProfile = cameraProfileOf(effects)};
        const quint64 key = qHash(rendering.cameraProfile, 7);
        add(std::move(rendering), key);
    }
    for (const auto& effect : effects)
        if (effect->kind->apply || effect->kind->prepare)
            addEffect(Step::Display, effect);
}

void Program::addFilters(const LayerState& layer)
{
    const size_t start = steps.size();
    const bool isMixed = layer.effectsAmount < 1;
    if (isMixed)
        add({.kind = Step::Copy}, 0);
    for (const LayerState::Ref& filter : layer.subLayers)
        if (!isDevelopment(*filter) && layer.effectsAmount > 0)
            addFilter(*filter);
    if (!isMixed)
        return;
    if (steps.size() == start + 1)
        steps.pop_back();
    else
        add({.kind = Step::Mix, .amount = float(layer.effectsAmount)}, keyOf(layer.effectsAmount));
}

void Program::addFilter(const LayerState& filter)
{
    if (!filter.isEnabled || filter.isHidden || filter.amount <= 0)
        return;
    const size_t start = steps.size();
    const bool isMixed = filter.amount < 1 || filter.blendMode != "Normal" || filter.mask->isUsed();
    if (isMixed)
        add({.kind = Step::Copy}, 0);
    for (const auto& effect : filter.effects)
        addEffect(Step::Display, effect);
    for (const LayerState::Ref& subLayer : filter.subLayers)
        addFilter(*subLayer);
    if (!isMixed)
        return;
    if (steps.size() == start + 1 && filter.blendMode == "Normal")
        steps.pop_back();
    else
        addMix(filter, float(filter.amount), start);
}

void Program::addEffect(Step::Kind kind, const std::shared_ptr<const EffectState>& effect)
{
    if (effect->kind->isNeutral(effect->values))
        return;
    const quint64 name = qHash(effect->kind->identifier, 7);
    add({.kind = kind, .effect = effect}, joinedKeys(name, effect->values.key()));
}

// Documents know the light of dodge and burn as an overlay, which would change the colors of skin.
static BlendMode blendModeOf(const LayerState& layer)
{
    const BlendMode mode = blendModeNamed(layer.blendMode.toStdString());
    const bool isPaintedLight = layer.identifier == "DodgeBurnGroupAdjustmentSubLayer";
    return isPaintedLight && mode == BlendMode::Overlay ? BlendMode::PaintedLight : mode;
}

void Program::addMix(const LayerState& layer, float amount, size_t start)
{
    Step step{.kind = Step::Mix, .amount = amount, .blendMode = blendModeOf(layer)};
    quint64 key = joinedKeys(keyOf(amount), quint64(step.blendMode));
    if (layer.mask->isUsed()) {
        step.mask = layer.mask;
        key = joinedKeys(key,
            joinedKeys(
                layer.mask->pixels.revision(), keyOfAll(layer.mask->density, layer.mask->feather)));
    }
    if (layer.source && (isMoved(layer, steps[start].warp.get()) || !layer.source->isOpaque()))
        step = withOutline(std::move(step), steps[start]);
    add(std::move(step), key);
}

std::optional<Color> lightOfScene(const PictureState& picture, quint64 layer, QRect part)
{
    const auto found = std::ranges::find(picture.layers, layer, &LayerState::id);
    const auto alone = std::make_shared<PictureState>(picture);
    alone->layers.assign(found, found == picture.layers.end() ? found : found + 1);
    const Program program(alone);
    const auto photograph = std::ranges::find(program.steps, Step::Photograph, &Step::kind);
    Tile light(part & QRect({}, picture.canvasSize));
    if (photograph == program.steps.end() || light.rect().isEmpty())
        return {};
    (void)photograph->source->waitUntilComplete(); // the reduced one tells it as well
    const auto& [toPicture, warp] = std::tie(photograph->toPicture, photograph->warp);
    if (cv::mean(photograph->source->coverage(light, toPicture, warp.get()))[0] < 0.5)
        return {};
    photograph->source->sample(light, toPicture, warp.get());
    const auto mean = [&](int channel) { return float(cv::mean(light.planes[channel])[0]); };
    return Color{mean(0), mean(1), mean(2)};
}
