#pragma once

#include <QMargins>
#include <QSize>

// How pictures of one shape stand side by side, as large as all of them fit into the area.
struct PreviewGrid {
    static constexpr int spacing = 6;
    static constexpr int labelHeight = 23; // under each picture

    int columns = 0, rows = 0;
    QSize cell{0, 0}; // with its label
    QMargins insets; // around all cells

    static PreviewGrid fitting(int count, QSizeF picture, QSize area);
};
