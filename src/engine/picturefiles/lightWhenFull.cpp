#include "picturefiles/Mosaic.h"

#include <numeric>

// How often each light from 0 to 1 occurs.
using Counts = std::array<int, 1001>;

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

Color lightWhenFull(const Mosaic& mosaic)
{
    std::array<Counts, 3> counts = {};
    const cv::Mat& numbers = mosaic.numbers;
    for (int y = 0; y < numbers.rows; y += y & 1 ? 15 : 1) { // two rows of sixteen tell enough
        const ushort* row = numbers.ptr<ushort>(y);
        for (int x = 0; x < numbers.cols; ++x) {
            const float black = mosaic.black[y & 1][x & 1];
            const float light = (row[x] - black) / (mosaic.white - black);
            ++counts[mosaic.colorAt(y, x)][int(clamped(light) * 1000)];
        }
    }
    return {pileOf(counts[0]), pileOf(counts[1]), pileOf(counts[2])};
}
