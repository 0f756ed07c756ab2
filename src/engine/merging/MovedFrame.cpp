#include "merging/MovedFrame.h"

#include "light/fast.h"
#include "pictures/readTile.h"

#include <tbb/blocked_range2d.h>
#include <tbb/parallel_for.h>

// The frame lies nearly straight, so its rows are moved first and then the columns of the result.
// All of that happens in blocks which stay in the cache of a core.
constexpr int blockWidth = 256, blockHeight = 64;

// Each pixel comes from six in a line, two of them beside its place. Places hardly change from
// pixel to pixel: long runs have their neighbors equally far away.
struct Neighbors {
    struct Run {
        int begin = 0, end = 0; // pixels
        int first = 0; // neighbor, as seen from the pixel's own number
    };
    std::vector<Run> runs;
    std::array<std::array<float, blockWidth>, 6> weights;
};

// Pixel x of a row lies at (a + b x) / (c + d x) in the frame, in the direction in which it is to
// be moved. Its own place there is first + step x.
struct Line {
    float a = 0, b = 0, c = 1, d = 0;
    float first = 0, step = 0;
};

static VECTORIZED int endOfRun(const std::array<int, blockWidth>& first, int begin, int count)
{
    constexpr int step = 16;
    const int same = first[begin];
    int end = begin + 1;
    while (end + step <= count) {
        int differences = 0;
        for (int i = 0; i < step; ++i)
            differences |= first[end + i] ^ same;
        if (differences)
            break;
        end += step;
    }
    while (end < count && first[end] == same)
        ++end;
    return end;
}

// Lanczos's kernel as polynomials of the way from the middle between two pixels, -0.5 to 0.5.
static VECTORIZED void findWeights(
    Line line, int count, int* __restrict first, Neighbors& neighbors)
{
    auto& weights = neighbors.weights;
    for (int x = 0; x < count; ++x) {
        const float shift
            = (line.a + line.b * x) / (line.c + line.d * x) - line.first - line.step * x;
        const float whole = std::floor(shift);
        const float way = shift - whole - 0.5f, square = way * way;
        const float outer = (-0.02941511f * square - 0.09060086f) * square + 0.02448861f;
        const float middle = (-0.10716359f * square + 0.57024481f) * square - 0.13586348f;
        const float inner = (0.1365787f * square - 0.47964394f) * square + 0.61137488f;
        const float outerSlope = (-0.2000131f * square + 0.30513583f) * square - 0.06378316f;
        const float middleSlope = (0.42731543f * square - 0.83014524f) * square + 0.18082915f;
        const float innerSlope = (-0.71425014f * square + 1.52261167f) * square - 1.3360124f;
        first[x] = int(whole) - 2;
        weights[0][x] = outer + way * outerSlope;
        weights[1][x] = middle + way * middleSlope;
        weights[2][x] = inner + way * innerSlope;
        weights[3][x] = inner - way * innerSlope;
        weights[4][x] = middle - way * middleSlope;
        weights[5][x] = outer - way * outerSlope;
    }
}

static void findNeighbors(Line line, int count, Neighbors& neighbors)
{
    std::array<int, blockWidth> first;
    findWeights(line, count, first.data(), neighbors);
    neighbors.runs.clear();
    for (int begin = 0, end = 0; begin < count; begin = end) {
        end = endOfRun(first, begin, count);
        neighbors.runs.push_back({begin, end, first[begin]});
    }
}

// Beside a lamp the kernel would draw dark rims, so that nothing gets much darker or brighter than
// both pixels next to it.
static VECTORIZED void weigh(const std::array<const float*, 6>& from, const Neighbors& neighbors,
    int begin, int end, float* __restrict to)
{
    const auto& weights = neighbors.weights;
    for (int x = begin; x < end; ++x) {
        float sum = 0;
        for (int i = 0; i < 6; ++i)
            sum += weights[i][x] * from[i][x];
        const float darkest = 0.6f * std::min(from[2][x], from[3][x]);
        const float brightest = 1.4f * std::max(from[2][x], from[3][x]);
        to[x] = std::min(std::max(sum, darkest), brightest);
    }
}

// from(way) gives the line of neighbors that many pixels on.
template <class F> static void weighRuns(const Neighbors& neighbors, F from, float* to)
{
    for (const auto& [begin, end, first] : neighbors.runs)
        weigh({from(first), from(first + 1), from(first + 2), from(first + 3), from(first + 4),
                  from(first + 5)},
            neighbors, begin, end, to);
}

// For row y of the tile: its rows in the frame.
static Line rowsOf(const QTransform& toFrame, int y)
{
    return {float(toFrame.m32() + toFrame.m22() * y), float(toFrame.m12()),
        float(toFrame.m33() + toFrame.m23() * y), float(toFrame.m13()), float(y), 0};
}

// For a row of the frame: the columns where those of the tile cross it.
static Line columnsOf(const QTransform& toFrame, int row)
{
    const double height = toFrame.m22() - row * toFrame.m23();
    const double y = (row * toFrame.m33() - toFrame.m32()) / height; // where column 0 crosses
    const double slope = (row * toFrame.m13() - toFrame.m12()) / height;
    return {float(toFrame.m31() + toFrame.m21() * y), float(toFrame.m11() + toFrame.m21() * slope),
        float(toFrame.m33() + toFrame.m23() * y), float(toFrame.m13() + toFrame.m23() * slope), 0,
        1};
}

// The part of the frame that a block needs.
static QRect neededPart(const QTransform& toFrame, QSize size)
{
    double left = 1e9, right = -1e9, top = 1e9, bottom = -1e9;
    const auto ends = [&](Line line, double& least, double& most) {
        const int last = size.width() - 1;
        for (const double place :
            {line.a / line.c, (line.a + line.b * last) / (line.c + line.d * last)}) {
            least = std::min(least, std::floor(place) - 3);
            most = std::max(most, std::floor(place) + 4);
        }
    };
    ends(rowsOf(toFrame, 0), top, bottom);
    ends(rowsOf(toFrame, size.height() - 1), top, bottom);
    ends(columnsOf(toFrame, int(top)), left, right);
    ends(columnsOf(toFrame, int(bottom)), left, right);
    return {QPoint(int(left), int(top)), QPoint(int(right), int(bottom))};
}

static void readBlock(const cv::Mat& pixels, std::array<QTransform, 3> toFrame, Tile& block)
{
    // From here on, places are pixels counted from the first one of the block.
    const QPointF center = QPointF(block.origin) + QPointF(0.5, 0.5);
    QRect needed;
    for (QTransform& transform : toFrame) {
        transform = QTransform::fromTranslate(center.x(), center.y()) * transform
            * QTransform::fromTranslate(-center.x(), -center.y());
        needed |= neededPart(transform, block.rect().size());
    }
    const Tile source = readTile(pixels, needed.translated(block.origin));
    Tile narrow(QRect(0, needed.y(), block.width(), needed.height()));

    const auto isNew = [&](int color) { return !color || toFrame[color] != toFrame[color - 1]; };
    Neighbors neighbors;
    for (int y = needed.top(); y <= needed.bottom(); ++y)
        for (int color = 0; color < 3; ++color) {
            if (isNew(color))
                findNeighbors(columnsOf(toFrame[color], y), block.width(), neighbors);
            const float* row = source.row(color, y - needed.y()) - needed.x();
            weighRuns(
                neighbors, [=](int way) { return row + way; }, narrow.row(color, y - needed.y()));
        }
    for (int y = 0; y < block.height(); ++y)
        for (int color = 0; color < 3; ++color) {
            if (isNew(color))
                findNeighbors(rowsOf(toFrame[color], y), block.width(), neighbors);
            weighRuns(
                neighbors, [&](int way) { return narrow.row(color, y + way - needed.y()); },
                block.row(color, y));
        }
}

static bool isCopy(const std::array<QTransform, 3>& toFrame)
{
    const QTransform& first = toFrame[0];
    return first.type() <= QTransform::TxTranslate && toFrame[1] == first && toFrame[2] == first
        && first.dx() == std::round(first.dx()) && first.dy() == std::round(first.dy());
}

void readMoved(const cv::Mat& pixels, const std::array<QTransform, 3>& toFrame, Tile& tile)
{
    const bool copies = isCopy(toFrame);
    const QPoint way(qRound(toFrame[0].dx()), qRound(toFrame[0].dy()));
    const tbb::blocked_range2d<int> blocks(
        0, (tile.height() - 1) / blockHeight + 1, 0, (tile.width() - 1) / blockWidth + 1);
    tbb::parallel_for(blocks, [&](const auto& part) {
        for (int y = part.rows().begin(); y < part.rows().end(); ++y)
            for (int x = part.cols().begin(); x < part.cols().end(); ++x) {
                const QPoint corner = tile.origin + QPoint(x * blockWidth, y * blockHeight);
                Tile block
                    = tile.inside(QRect(corner, QSize(blockWidth, blockHeight)) & tile.rect());
                if (copies)
                    readTile(pixels, block.origin + way, block);
                else
                    readBlock(pixels, toFrame, block);
            }
    });
}
