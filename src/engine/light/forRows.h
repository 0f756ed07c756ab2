#pragma once

#include "light/Tile.h"

#include <tbb/blocked_range.h>
#include <tbb/parallel_for.h>

// Calls work(first row, end) for parts of a plane, on all cores.
template <class F> void forRows(int rows, F work)
{
    tbb::parallel_for(tbb::blocked_range<int>(0, rows, 32),
        [&](const tbb::blocked_range<int>& part) { work(part.begin(), part.end()); });
}

// Calls work(place) for every pixel of a map, counted row by row.
template <class F> void forPlaces(cv::Size size, F work)
{
    forRows(size.height, [&](int begin, int end) {
        for (int place = begin * size.width; place < end * size.width; ++place)
            work(place);
    });
}

// Calls work(part) for parts of a tile.
template <class F> void forPartsOf(Tile& tile, F work)
{
    forRows(tile.height(), [&](int begin, int end) {
        const QPoint corner = tile.origin + QPoint(0, begin);
        Tile part = tile.inside({corner, QSize(tile.width(), end - begin)});
        work(part);
    });
}
