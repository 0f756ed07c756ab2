#include "picturefiles/Mosaic.h"

#include <tbb/enumerable_thread_specific.h>
#include <tbb/parallel_for.h>

#include <functional>
#include <numeric>

// How often each light from 0 to 1 occurs.
using Counts = std::array<int, 1001>;
using ColorCounts = std::array<Counts, 3>;

// A full sensor gives the same number again and again, and hardly a larger one.
static float pileOf(const Counts& counts)
{
    int total = 0;
    for (const int count : counts)
        total += count;
    int top = int(counts.size()) - 1;
    for (int above = 0; top > 0; --top) // a few pixels are hot
        if ((above += counts[top]) > 2 + total / 50000)
            break;
    if (top < 750)
        return 1;

    const auto between = [&](int from, int to) {
        return std::accumulate(counts.begin() + from, counts.begin() + to + 1, 0);
    };
    const int width = top / 50;
    const bool isPile = between(top - width, top) > 4 * between(top - 3 * width, top - 2 * width);
    return isPile ? (top - width / 2) / 1000.f : 1;
}

static void countRow(const Mosaic& mosaic, int y, ColorCounts& counts)
{
    const ushort* row = mosaic.numbers.ptr<ushort>(y);
    for (int x = 0; x < mosaic.numbers.cols; ++x) {
        const float black = mosaic.black[y & 1][x & 1];
        const float light = (row[x] - black) / (mosaic.white - black);
        ++counts[mosaic.colorAt(y, x)][int(clamped(light) * 1000)];
    }
}

Color lightWhenFull(const Mosaic& mosaic)
{
    tbb::enumerable_thread_specific<ColorCounts> counted;
    tbb::parallel_for(0, (mosaic.numbers.rows + 14) / 16, [&](int i) { // two rows of sixteen tell enough
        countRow(mosaic, 16 * i, counted.local());
        countRow(mosaic, 16 * i + 1, counted.local());
    });
    ColorCounts all = {};
    for (const ColorCounts& some : counted)
        for (size_t color = 0; color < all.size(); ++color)
            std::ranges::transform(all[color], some[color], all[color].begin(), std::plus());
    return {pileOf(all[0]), pileOf(all[1]), pileOf(all[2])};
}
