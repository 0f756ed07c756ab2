#include "picturefiles/Mosaic.h"

#include "light/mirrored.h"
#include "picturefiles/clippedLight.h"

#include <tbb/blocked_range2d.h>
#include <tbb/enumerable_thread_specific.h>
#include <tbb/parallel_for.h>

// Colors are brought together in tiles that stay in the cache of a core. All steps but the last
// work on the cube root of light: there an edge looks alike in light and shadow, a color hardly
// changes with its brightness, and no dark rim comes up beside a lamp.
constexpr int border = 16; // how far the steps look together
constexpr int columns = 272, rows = 144, innerColumns = columns - 2 * border,
              innerRows = rows - 2 * border;
constexpr float rootOffset = 0.005f; // keeps the noise around black on both sides

using Plane = float[rows][columns];

// What a tile goes through. A pixel has its own color, that which the sensor measured there. Later
// steps take the place of what earlier ones need no more, else the cache would be too small.
struct Workbench {
    alignas(64) Plane own; // measured
    union {
        Plane acrossRow; // green minus the row's other color, estimated
        Plane better; // green
    };
    union {
        Plane acrossColumn; // the same with the column's other color
        Plane difference; // own color minus green; 0 at green pixels
    };
    union {
        Plane restlessRow; // how much the estimates vary nearby
        Plane opposite; // blue minus green at red pixels and the reverse
    };
    Plane restlessColumn;
    Plane green; // at first
    Plane doubt; // 0 where one direction is right, 1 where neither is
    float isGreen[2][columns]; // 1 or 0, for rows that begin with green or not
};

// The value that a color has midway between two neighbors, with the bend that the own color shows.
[[gnu::always_inline]] inline float between(
    float before2, float before, float own, float after, float after2)
{
    return (before + after) / 2 + (2 * own - before2 - after2) / 4;
}

[[gnu::always_inline]] inline float square(float x) { return x * x; }
[[gnu::always_inline]] inline float cube(float x) { return x * x * x; }

// Both directions are tried first; which one is right shows in how calm the differences of color
// stay along it.
static void estimateDifferences(Workbench& w)
{
    for (int y = 2; y < rows - 2; ++y) {
        const float* isGreen = w.isGreen[y & 1];
#pragma GCC ivdep
        for (int x = 2; x < columns - 2; ++x) {
            const float own = w.own[y][x];
            const float inRow
                = between(w.own[y][x - 2], w.own[y][x - 1], own, w.own[y][x + 1], w.own[y][x + 2]);
            const float inColumn
                = between(w.own[y - 2][x], w.own[y - 1][x], own, w.own[y + 1][x], w.own[y + 2][x]);
            const float sign = 1 - 2 * isGreen[x];
            w.acrossRow[y][x] = sign * (inRow - own);
            w.acrossColumn[y][x] = sign * (inColumn - own);
        }
    }
}

static void measureRestlessness(Workbench& w)
{
    const auto inRow
        = [&](int y, int x) { return std::abs(w.acrossRow[y][x - 1] - w.acrossRow[y][x + 1]); };
    const auto inColumn = [&](int y, int x) {
        return std::abs(w.acrossColumn[y - 1][x] - w.acrossColumn[y + 1][x]);
    };
    for (int y = 4; y < rows - 4; ++y) {
#pragma GCC ivdep
        for (int x = 4; x < columns - 4; ++x) {
            w.restlessRow[y][x] = inRow(y - 1, x) + inRow(y, x) + inRow(y + 1, x);
            w.restlessColumn[y][x] = inColumn(y, x - 1) + inColumn(y, x) + inColumn(y, x + 1);
        }
    }
}

// Green at red and blue pixels: from four sides, each with more weight the calmer it is.
static void findGreen(Workbench& w)
{
    for (int y = 8; y < rows - 8; ++y) {
        const float* isGreen = w.isGreen[y & 1];
#pragma GCC ivdep
        for (int x = 8; x < columns - 8; ++x) {
            const auto restless = [&](const Plane& nearby, int dx, int dy) {
                float sum = 1e-5f;
                for (int i = 0; i <= 4; ++i)
                    sum += nearby[y + i * dy][x + i * dx];
                return sum;
            };
            const auto side = [&](const Plane& across, int dx, int dy) {
                return 0.45f * across[y][x] + 0.35f * across[y + dy][x + dx]
                    + 0.15f * across[y + 2 * dy][x + 2 * dx]
                    + 0.05f * across[y + 3 * dy][x + 3 * dx];
            };
            const float left = restless(w.restlessRow, -1, 0);
            const float right = restless(w.restlessRow, 1, 0);
            const float up = restless(w.restlessColumn, 0, -1);
            const float down = restless(w.restlessColumn, 0, 1);
            const auto weight = [](float sum) { return 1 / square(sum); };
            const float difference
                = (weight(left) * side(w.acrossRow, -1, 0) + weight(right) * side(w.acrossRow, 1, 0)
                      + weight(up) * side(w.acrossColumn, 0, -1)
                      + weight(down) * side(w.acrossColumn, 0, 1))
                / (weight(left) + weight(right) + weight(up) + weight(down));
            w.green[y][x] = w.own[y][x] + (1 - isGreen[x]) * difference;

            const float inRow = std::min(left, right), inColumn = std::min(up, down);
            const float least = std::min(inRow, inColumn);
            w.doubt[y][x] = least / std::max(inRow, inColumn) * std::min(4 * least, 1.f);
        }
    }
}

// How much a pixel tells of another one's color.
[[gnu::always_inline]] inline float likeness(float brightness, float other)
{
    return 0.06f + square(std::max(1 - 12 * std::abs(brightness - other), 0.f));
}

struct Neighbor {
    int x, y; // from here
};

// The mean of what some pixels around tell, more of it from those that are as bright.
template <size_t count, class F>
[[gnu::always_inline]] inline float meanOfAlike(
    const Plane& brightness, int x, int y, const Neighbor (&neighbors)[count], F told)
{
    float sum = 0, weights = 0;
    for (const Neighbor neighbor : neighbors) {
        const int atX = x + neighbor.x, atY = y + neighbor.y;
        const float weight = likeness(brightness[atY][atX], brightness[y][x]);
        sum += weight * told(atX, atY);
        weights += weight;
    }
    return sum / weights;
}

// Lines finer than the checkered filter mislead both directions, but their color is mostly that of
// the place. So the more doubt there is, the more of the difference comes from the pixels around
// that measured the same color.
static void improveGreen(Workbench& w)
{
    constexpr Neighbor sameColor[] = {{-2, 0}, {2, 0}, {0, -2}, {0, 2}, {-2, -2}, {2, -2}, {-2, 2},
        {2, 2}, {-4, 0}, {4, 0}, {0, -4}, {0, 4}};
    for (int y = 12; y < rows - 12; ++y) {
        const float* isGreen = w.isGreen[y & 1];
#pragma GCC ivdep
        for (int x = 12; x < columns - 12; ++x) {
            const auto difference
                = [&](int atX, int atY) { return w.own[atY][atX] - w.green[atY][atX]; };
            const float around = meanOfAlike(w.own, x, y, sameColor, difference);
            w.difference[y][x] = (1 - isGreen[x]) * mix(difference(x, y), around, w.doubt[y][x]);
            w.better[y][x] = w.own[y][x] - w.difference[y][x];
        }
    }
}

// Blue at red pixels and the reverse.
static void findOpposite(Workbench& w)
{
    constexpr Neighbor diagonal[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    for (int y = 13; y < rows - 13; ++y) {
#pragma GCC ivdep
        for (int x = 13; x < columns - 13; ++x)
            w.opposite[y][x] = meanOfAlike(
                w.better, x, y, diagonal, [&](int atX, int atY) { return w.difference[atY][atX]; });
    }
}

// The color that shares this row with green, and the one that doesn't.
static void finishRow(const Workbench& w, int y, float* rowColor, float* green, float* otherColor)
{
    const float* isGreen = w.isGreen[y & 1];
#pragma GCC ivdep
    for (int i = 0; i < innerColumns; ++i) {
        const int x = i + border;
        const float here = w.better[y][x];
        const float left = likeness(here, w.better[y][x - 1]);
        const float right = likeness(here, w.better[y][x + 1]);
        const float up = likeness(here, w.better[y - 1][x]);
        const float down = likeness(here, w.better[y + 1][x]);
        const float scale = 1 / (left + right + up + down);
        const auto joined = [&](const Plane& inRow, const Plane& inColumn) {
            return scale
                * (left * inRow[y][x - 1] + right * inRow[y][x + 1] + up * inColumn[y - 1][x]
                    + down * inColumn[y + 1][x]);
        };
        green[i] = here;
        rowColor[i]
            = here + (isGreen[x] > 0 ? joined(w.difference, w.opposite) : w.difference[y][x]);
        otherColor[i]
            = here + (isGreen[x] > 0 ? joined(w.opposite, w.difference) : w.opposite[y][x]);
    }
}

// One row of finished colors.
struct ColorRow {
    alignas(64) float color[3][columns];
};

// Light as interleaved numbers.
[[gnu::always_inline]] inline void store(const ColorRow& row, int count, float scale, ushort* to)
{
    const auto number
        = [&](float light) { return ushort(int(clamped(light * scale + 0.5f, 0, 65535))); };
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        to[3 * x] = number(row.color[0][x]);
        to[3 * x + 1] = number(row.color[1][x]);
        to[3 * x + 2] = number(row.color[2][x]);
    }
}

// The light of a row of numbers that begins at an even column; what lies outside is mirrored. Tells
// whether something is clipped, or blue nearly so.
static bool readRow(const Mosaic& mosaic, int row, int left, float* lights)
{
    const int width = mosaic.numbers.cols;
    row = mirrored(row, mosaic.numbers.rows);
    const ushort* numbers = mosaic.numbers.ptr<ushort>(row) + left;
    ushort edge[columns];
    if (left < 0 || left + columns > width) {
        for (int x = 0; x < columns; ++x)
            edge[x] = mosaic.numbers.at<ushort>(row, mirrored(left + x, width));
        numbers = edge;
    }

    const RowKind kind(mosaic, row);
    const Color gains = mosaic.whiteBalance;
    float scales[2], offsets[2];
    int clipped[2];
    for (int side = 0; side < 2; ++side) {
        const bool isGreen = side == kind.greenSide;
        const float gain = isGreen ? gains.g : kind.isRed ? gains.r : gains.b;
        const float black = mosaic.black[row & 1][side];
        scales[side] = gain / (mosaic.white - black);
        offsets[side] = -black * scales[side];
        const float least = isGreen || kind.isRed ? clippedFrom : nearlyClippedFrom;
        clipped[side] = black + least * (isGreen ? kind.full.g : kind.full.r) / scales[side];
    }
    int isClipped = 0;
#pragma GCC ivdep
    for (int x = 0; x < columns; ++x) {
        lights[x] = numbers[x] * scales[x & 1] + offsets[x & 1];
        isClipped |= numbers[x] > clipped[x & 1];
    }
    return isClipped;
}

static void load(const Mosaic& mosaic, int left, int top, Workbench& w)
{
    bool isClipped[rows];
    for (int y = 0; y < rows; ++y)
        isClipped[y] = readRow(mosaic, top + y - border, left - border, w.own[y]);
    if (std::find(isClipped, isClipped + rows, true) != isClipped + rows) {
        const Plane& read = w.green;
        std::copy_n(&w.own[0][0], rows * columns, &w.green[0][0]);
        for (int y = 1; y < rows - 1; ++y) {
            if (!isClipped[y - 1] && !isClipped[y] && !isClipped[y + 1])
                continue;
            const RowKind kind(mosaic, y);
            restoreRow(kind, read[y - 1], read[y], read[y + 1], columns, w.own[y]);
            if (kind.isRed)
                addRedBesideBlue(kind, read[y - 1], read[y], read[y + 1], columns, w.own[y]);
        }
    }
    for (auto& row : w.own)
        for (float& own : row)
            own = fastCubeRoot(std::max(own + rootOffset, 0.f));
}

[[gnu::always_inline]] inline void addPairs(float* numbers, int pairs)
{
#pragma GCC ivdep
    for (int i = 0; i < pairs; ++i)
        numbers[i] = numbers[2 * i] + numbers[2 * i + 1];
}

VECTORIZED static void workTile(
    const Mosaic& mosaic, int reduction, int left, int top, Workbench& w, cv::Mat& out)
{
    for (int row = 0; row < 2; ++row)
        for (int x = 0; x < columns; ++x)
            w.isGreen[row][x] = (x & 1) == RowKind(mosaic, row).greenSide;
    load(mosaic, left, top, w);
    estimateDifferences(w);
    measureRestlessness(w);
    findGreen(w);
    improveGreen(w);
    findOpposite(w);

    const int width = std::min(innerColumns / reduction, out.cols - left / reduction);
    const int height = std::min(innerRows / reduction, out.rows - top / reduction);
    const float scale = 65535 / (largest(mosaic.whiteBalance) * reduction * reduction);
    ColorRow row;
    for (int y = 0; y < height; ++y) {
        ColorRow sum = {};
        for (int part = y * reduction; part < (y + 1) * reduction; ++part) {
            const bool isRed = RowKind(mosaic, part).isRed;
            finishRow(
                w, part + border, row.color[isRed ? 0 : 2], row.color[1], row.color[isRed ? 2 : 0]);
            for (int color = 0; color < 3; ++color)
                for (int x = 0; x < innerColumns; ++x)
                    sum.color[color][x] += cube(row.color[color][x]) - rootOffset;
        }
        for (auto& color : sum.color)
            for (int count = innerColumns; count > innerColumns / reduction; count /= 2)
                addPairs(color, count / 2);
        store(sum, width, scale, out.ptr<ushort>(top / reduction + y) + 3 * (left / reduction));
    }
}

cv::Size sizeAfter(int reduction, cv::Size size)
{
    return {std::max(size.width / reduction, 1), std::max(size.height / reduction, 1)};
}

void demosaic(const Mosaic& mosaic, int reduction, cv::Mat& colors)
{
    const cv::Size size = mosaic.numbers.size();
    colors.create(sizeAfter(reduction, size), CV_16UC3);
    tbb::enumerable_thread_specific<std::unique_ptr<Workbench>> benches(
        [] { return std::make_unique_for_overwrite<Workbench>(); });
    const int across = (size.width + innerColumns - 1) / innerColumns;
    const int down = (size.height + innerRows - 1) / innerRows;
    tbb::parallel_for(tbb::blocked_range2d<int>(0, down, 0, across), [&](const auto& part) {
        Workbench& bench = *benches.local();
        for (int y = part.rows().begin(); y < part.rows().end(); ++y)
            for (int x = part.cols().begin(); x < part.cols().end(); ++x)
                workTile(mosaic, reduction, x * innerColumns, y * innerRows, bench, colors);
    });
}
