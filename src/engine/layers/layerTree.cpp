#include "layers/KXLayer.h"

#include "layers/KXIPEffectsProvider.h"
#include "layers/filters.h"

// The sub-layers of a layer.

KXLayer::Ref KXLayer::parent() const { return m_parent ? m_parent->shared_from_this() : nullptr; }

KXLayer::Refs KXLayer::visibleLayers() const
{
    Refs visible;
    std::copy_if(m_subLayers.begin(), m_subLayers.end(), std::back_inserter(visible),
        [](const Ref& layer) { return !layer->isHidden(); });
    return visible;
}

bool KXLayer::belongsTo(const Ref& layer) const
{
    return layer.get() == this || (m_parent && m_parent->belongsTo(layer));
}

const FilterKind& KXLayer::kind() const
{
    static const FilterKind none;
    const FilterKind* kind = filterKind(m_state.identifier);
    return kind ? *kind : none;
}

qsizetype KXLayer::indexOf(const Ref& layer) const
{
    return std::find(m_subLayers.begin(), m_subLayers.end(), layer) - m_subLayers.begin();
}

void KXLayer::adopt(const Ref& layer)
{
    layer->m_parent = this;
    // A step that lists an effect of its filter works with the same object.
    for (auto& effect : layer->m_effects)
        for (const auto& own : m_effects)
            if (own->identifier() == effect->identifier())
                effect = own;
}

void KXLayer::setSubLayers(PictureChange& change, const Refs& layers)
{
    change.begin();
    for (const Ref& layer : m_subLayers)
        layer->m_parent = nullptr;
    m_subLayers = layers;
    std::stable_partition(m_subLayers.begin(), m_subLayers.end(),
        [](const Ref& layer) { return layer->kind().isDevelopment; });
    for (const Ref& layer : m_subLayers)
        adopt(layer);
    updateState(change);
}

void KXLayer::addLayer(const Ref& layer) { insertLayer(layer, m_subLayers.size()); }

void KXLayer::addLayer(const Ref& layer, const Ref& afterLayer)
{
    insertLayer(layer, indexOf(afterLayer) + 1);
}

void KXLayer::insertLayer(const Ref& layer, qsizetype atIndex)
{
    if (!layer || belongsTo(layer))
        return;
    if (layer->m_parent == this)
        return moveLayer(layer, atIndex);
    PictureChange change(owner(), step("Filter: Add", KXLayerDidChangeSublayersNotification));
    if (layer->m_parent)
        layer->m_parent->removeLayer(layer);
    Refs layers = m_subLayers;
    layers.insert(layers.begin() + std::clamp<qsizetype>(atIndex, 0, layers.size()), layer);
    setSubLayers(change, layers);
    postSubLayers(change);
}

void KXLayer::removeLayer(Ref layer)
{
    if (!layer || layer->m_parent != this)
        return;
    PictureChange change(owner(), step("Filter: Remove", KXLayerDidChangeSublayersNotification));
    Refs layers = m_subLayers;
    std::erase(layers, layer);
    setSubLayers(change, layers);
    postSubLayers(change, layer);
    if (!m_subLayers.empty() && !m_subLayers.back()->kind().isDevelopment)
        return;
    if (!isRaw()) // nothing would show how the look develops
        developByLook(nullptr);
    forgetLook();
}

void KXLayer::moveLayer(const Ref& layer, qsizetype toIndex)
{
    if (!layer || layer->m_parent != this)
        return;
    Refs layers = m_subLayers;
    std::erase(layers, layer);
    layers.insert(layers.begin() + std::clamp<qsizetype>(toIndex, 0, layers.size()), layer);
    if (layers == m_subLayers)
        return;
    PictureChange change(owner(), step("Filter: Move", kKXImageLayerPositionDidChange));
    setSubLayers(change, layers);
    postSubLayers(change);
    post(change, kKXImageLayerPositionDidChange);
}

void KXLayer::setLayers(const Refs& layers)
{
    if (!m_replacedLayers)
        m_replacedLayers = m_subLayers;
    replaceFilters(layers);
}

void KXLayer::resetState()
{
    if (const auto layers = std::exchange(m_replacedLayers, {}))
        replaceFilters(*layers);
}

// The develop filter stays unless another one comes.
void KXLayer::replaceFilters(const Refs& filters)
{
    PictureChange change(owner(), step({}, KXLayerDidChangeSublayersNotification));
    const auto isDevelop = [](const Ref& layer) { return layer->kind().isDevelopment; };
    Refs layers = filters;
    if (std::none_of(filters.begin(), filters.end(), isDevelop))
        std::copy_if(m_subLayers.begin(), m_subLayers.end(), std::back_inserter(layers), isDevelop);
    if (layers == m_subLayers)
        return;
    setSubLayers(change, layers);
    postSubLayers(change);
}

bool KXLayer::containsDevelop() const
{
    return !m_subLayers.empty() && m_subLayers.front()->kind().isDevelopment;
}

bool KXLayer::isLayerWithLens() const
{
    return m_state.source || (containsDevelop() && !m_state.isAdjustmentLayer);
}

KXLayer::Ref KXLayer::developLayer() { return isLayerWithLens() ? development() : nullptr; }

KXLayer::Ref KXLayer::development()
{
    if (!containsDevelop()) {
        // Silently: asking for it is no change of the picture.
        m_subLayers.insert(m_subLayers.begin(), makeDevelopLayer());
        adopt(m_subLayers.front());
    }
    return m_subLayers.front();
}
