#pragma once

#include "rendering/Grid.h"

#include <functional>

struct RenderRequest;

// How the pixels of a result lie in the picture: that is made on a grid, and a turned crop cuts the
// result out of it.
class Layout {
public:
    Layout(const PictureState& picture, const RenderRequest& request); // a complete one

    const Grid grid;

    // The pixels of the grid that a rectangle of the result needs; at least one.
    QRect needed(QRect part) const;

    // A part of the result, from a tile that holds at least what is needed of the grid.
    Tile result(QRect part, const std::function<Tile(QRect needed)>& tileOfGrid) const;

private:
    bool isStraight() const; // each pixel of the result is one of the grid

    QTransform m_toGrid; // from pixels of the result, top left origin
    bool m_isCopy; // all pixels of the result are there
};
