#pragma once

#include "picturefiles/Mosaic.h"

// What belongs to the pixels of a row, by its even and odd columns.
struct RowKind {
    bool isRed; // else blue shares the row with green
    int greenSide; // 1: green lies in odd columns
    Color full; // of this row's color, green and the color that isn't in this row

    RowKind(const Mosaic& mosaic, int row)
        : isRed((row & 1) == mosaic.redRow)
        , greenSide(isRed ? 1 - mosaic.redColumn : mosaic.redColumn)
    {
        const Color all = mosaic.full * mosaic.whiteBalance;
        full = isRed ? all : Color{all.b, all.g, all.r};
    }
};
