#pragma once

#include <Qt>

#include <set>

// The layers that are chosen together, by their places in the picture, 0 at the bottom. Clicks and
// arrow keys answer with the layer that is active from then on, which belongs to them.
class LayerSelection {
public:
    // Empty when the active layer is the only one.
    const std::set<int>& selectedLayerIdxs() const { return m_selectedLayerIdxs; }
    int lastClickedLayerIdx() const { return m_lastClickedLayerIdx; } // the end that moves on
    void clear() { m_selectedLayerIdxs.clear(); }

    int click(int layer, int active, Qt::KeyboardModifiers modifiers);
    int moveUp(int active, int countOfLayers); // one layer more above, or one less below
    int moveDown(int active);

private:
    std::set<int> m_selectedLayerIdxs;
    int m_lastClickedLayerIdx = 0;
};
