#pragma once

#include <QList>
#include <QMargins>
#include <QRect>

// Where the cells of a grid stand.
struct CellGrid {
    int count = 0;
    QSize cell{0, 0};
    QSize spacing{0, 0}; // the width also beside the outer cells
    QMargins insets;
    int width = 0; // rows wrap there
    int shift = 0; // moves all cells to the right

    int columns() const; // at least one
    QSize size() const; // of all cells, with what lies around them
    QRect rectOfItem(int index) const;
    int indexAt(QPoint point) const; // -1 beside the cells
    QList<int> indexesIn(const QRect& rect) const; // ascending
};
