#include "merge/PreviewGrid.h"

#include <algorithm>
#include <cmath>

static constexpr int kMargin = 24; // both sides together; in line with the buttons below

// A strip stands in a cell with room for its label.
static QSizeF shapeOfCell(QSizeF picture) { return picture.expandedTo(picture.transposed() / 8); }

// Fewer columns have larger pictures, so the first number of them whose rows fit is the best. A
// single row is made to fit.
PreviewGrid PreviewGrid::fitting(int count, QSizeF picture, QSize area)
{
    picture = shapeOfCell(picture);
    for (int columns = 1; columns <= count; ++columns) {
        const int rows = (count + columns - 1) / columns;
        const int gapsAcross = (columns - 1) * spacing, gapsDown = (rows - 1) * spacing;
        double scale = (area.width() - gapsAcross - kMargin) / (picture.width() * columns);
        if (rows == 1)
            scale = std::min(scale, (area.height() - labelHeight - kMargin) / picture.height());
        scale = std::max(scale, 0.0);

        const QSize cell(int(picture.width() * scale), int(picture.height() * scale) + labelHeight);
        const int width = columns * cell.width() + gapsAcross;
        const int height = rows * cell.height() + gapsDown;
        if (height > area.height() && rows > 1)
            continue;
        const int x = std::max(0, (area.width() - width) / 2);
        const int y = std::max(0, (area.height() - height) / 2);
        return {columns, rows, cell, {x, y, x, y}};
    }
    return {};
}
