#include "effects/FilmGrain.h"

#include <algorithm>
#include <vector>

// Each cell spreads like a quintic B-spline, whose deviation is 0.7 cells.
static constexpr int spread = 3; // cells to either side
static constexpr float deviation = 0.3939f; // of the sum, for numbers with a deviation of 1

// How much of a cell's spread lies below this place, seen from its center.
static double spreadBelow(double place)
{
    if (place >= spread)
        return 1;
    constexpr double binomial[] = {1, -6, 15, -20, 15, -6, 1};
    double sum = 0;
    for (int i = 0; i <= 2 * spread && place + spread > i; ++i)
        sum += binomial[i] * std::pow(place + spread - i, 6);
    return sum / 720;
}

namespace {

// What the cells along one side give to each pixel.
struct Shares {
    std::vector<int> first; // cell
    std::vector<std::vector<float>> weights; // of the first cell, the second…

    Shares(int begin, int count, double cellsPerPixel)
        : first(count)
        , weights(int(std::ceil(cellsPerPixel)) + 2 * spread, std::vector<float>(count))
    {
        for (int i = 0; i < count; ++i) {
            const double start = (begin + i) * cellsPerPixel, end = start + cellsPerPixel;
            first[i] = int(std::floor(start)) - spread + 1;
            for (size_t cell = 0; cell < weights.size(); ++cell) {
                const double center = first[i] + int(cell);
                weights[cell][i]
                    = (spreadBelow(end - center) - spreadBelow(start - center)) / cellsPerPixel;
            }
        }
    }

    int end() const { return first.back() + int(weights.size()); }
};

}

VECTORIZED static void fillRow(int row, int firstColumn, quint32 layer, int count, float* to)
{
    const quint32 start = quint32(row) * 0x85ebca77u + layer * 0xc2b2ae3du;
    for (int i = 0; i < count; ++i) {
        quint32 hash = (quint32(firstColumn + i) * 0x9e3779b1u) ^ start;
        hash = (hash ^ (hash >> 15)) * 0x2c1b3c6du;
        hash = (hash ^ (hash >> 12)) * 0x297a2d39u;
        hash ^= hash >> 15;
        to[i] = float(int(hash)) * (3.46410162f / 4294967296.f); // even, with a deviation of 1
    }
}

VECTORIZED static void gather(const float* cells, const Shares& columns, float* __restrict to)
{
    const int count = columns.first.size(), *first = columns.first.data();
    const int origin = columns.first.front();
    std::fill_n(to, count, 0.f);
    for (size_t cell = 0; cell < columns.weights.size(); ++cell) {
        const float *weights = columns.weights[cell].data(), *from = cells + cell;
#pragma GCC ivdep
        for (int x = 0; x < count; ++x)
            to[x] += weights[x] * from[first[x] - origin];
    }
}

VECTORIZED static void add(const float* row, float weight, int count, float* __restrict to)
{
    for (int x = 0; x < count; ++x)
        to[x] += row[x] * weight;
}

cv::Mat filmGrain(QRect part, double cellsPerPixel, int layer)
{
    const Shares columns(part.x(), part.width(), cellsPerPixel);
    const Shares rows(part.y(), part.height(), cellsPerPixel);
    const int firstRow = rows.first.front(), firstColumn = columns.first.front();
    std::vector<float> cells(columns.end() - firstColumn);
    cv::Mat gathered(rows.end() - firstRow, part.width(), CV_32FC1);
    for (int row = 0; row < gathered.rows; ++row) {
        fillRow(firstRow + row, firstColumn, layer, int(cells.size()), cells.data());
        gather(cells.data(), columns, gathered.ptr<float>(row));
    }

    cv::Mat grain = cv::Mat::zeros(part.height(), part.width(), CV_32FC1);
    for (int y = 0; y < part.height(); ++y)
        for (size_t cell = 0; cell < rows.weights.size(); ++cell)
            add(gathered.ptr<float>(rows.first[y] - firstRow + int(cell)),
                rows.weights[cell][y] / deviation, part.width(), grain.ptr<float>(y));
    return grain;
}
