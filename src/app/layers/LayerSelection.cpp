#include "layers/LayerSelection.h"

static std::set<int> range(int first, int last)
{
    std::set<int> places;
    while (first <= last)
        places.insert(first++);
    return places;
}

int LayerSelection::click(int layer, int active, Qt::KeyboardModifiers modifiers)
{
    m_lastClickedLayerIdx = layer;
    if (modifiers & Qt::ShiftModifier) {
        m_selectedLayerIdxs = range(std::min(layer, active), std::max(layer, active));
        return std::max(layer, active);
    }
    if (modifiers & Qt::ControlModifier) {
        if (!m_selectedLayerIdxs.erase(layer))
            m_selectedLayerIdxs.insert(layer);
        m_selectedLayerIdxs.insert(active);
        return active;
    }
    clear();
    return layer;
}

int LayerSelection::moveUp(int active, int countOfLayers)
{
    const bool isOneAlone = m_selectedLayerIdxs.size() < 2;
    if (!isOneAlone && m_lastClickedLayerIdx != active) {
        m_selectedLayerIdxs.erase(m_selectedLayerIdxs.begin());
        return active;
    }
    const int above = (isOneAlone ? active : *m_selectedLayerIdxs.rbegin()) + 1;
    if (above >= countOfLayers)
        return active;
    m_selectedLayerIdxs.insert({active, above});
    return m_lastClickedLayerIdx = above;
}

int LayerSelection::moveDown(int active)
{
    const bool isOneAlone = m_selectedLayerIdxs.size() < 2;
    if (!isOneAlone && m_lastClickedLayerIdx == active) {
        m_selectedLayerIdxs.erase(active);
        return m_lastClickedLayerIdx = *m_selectedLayerIdxs.rbegin();
    }
    const int below = (isOneAlone ? active : *m_selectedLayerIdxs.begin()) - 1;
    if (below < 0)
        return active;
    m_selectedLayerIdxs.insert({active, below});
    m_lastClickedLayerIdx = below;
    return active;
}
