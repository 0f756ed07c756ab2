#include "retouch/Matches.h"

#include "light/fast.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

#include <array>
#include <climits>

static constexpr int radius = Matches::radius, side = Matches::side;
static constexpr int channels = Matches::channels, rowLength = side * channels;

// ---- trying every patch around

namespace {

// A patch of which only some pixels are known.
struct PartialPatch {
    std::array<short, side * rowLength> values, mask; // all bits where known

    PartialPatch(const cv::Mat& pixels, const cv::Mat& unknown, cv::Point center)
    {
        for (int y = 0, i = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const cv::Point place = center + cv::Point(x - radius, y - radius);
                for (int channel = 0; channel < channels; ++channel, ++i) {
                    values[i] = pixels.at<cv::Vec4s>(place)[channel];
                    mask[i] = unknown.at<uchar>(place) ? 0 : -1;
                }
            }
    }
};

struct Match {
    cv::Point place;
    int cost = INT_MAX;
};

}

static VECTORIZED void compareRow(const PartialPatch& patch, const short* row, size_t step,
    const uchar* isSource, int begin, int end, int y, Match& best)
{
    for (int x = begin; x < end; ++x) {
        if (!isSource[x])
            continue;
        const short* other = row + (x - radius) * channels;
        int cost = 0;
        for (int i = 0; i < side * rowLength && cost < best.cost; i += rowLength, other += step) {
            int sum = 0;
            for (int k = 0; k < rowLength; ++k) {
                const short difference
                    = short((patch.values[i + k] - other[k]) & patch.mask[i + k]);
                sum += difference * difference;
            }
            cost += sum;
        }
        if (cost < best.cost)
            best = {{x, y}, cost};
    }
}

static cv::Point bestNear(cv::Point center, const PartialPatch& patch, const cv::Mat& pixels,
    const cv::Mat& isSource, int reach)
{
    Match best;
    for (; best.cost == INT_MAX; reach *= 2) {
        const int left = std::max(center.x - reach, radius);
        const int right = std::min(center.x + reach, pixels.cols - 1 - radius);
        const int bottom = std::min(center.y + reach, pixels.rows - 1 - radius);
        for (int y = std::max(center.y - reach, radius); y <= bottom; ++y)
            compareRow(patch, pixels.ptr<short>(y - radius), pixels.step1(), isSource.ptr(y), left,
                right + 1, y, best);
    }
    return best.place;
}

void Matches::start(cv::Mat& pixels, std::stop_token stop)
{
    std::vector<cv::Point> sources, targets;
    cv::findNonZero(m_isSource, sources);
    cv::findNonZero(m_isTarget, targets);
    for (size_t i = 0; i < targets.size(); ++i) // any will do until a better one is found
        m_places.at<Place>(targets[i]) = sources[i * 104729 % sources.size()];

    cv::Mat unknown = m_hole.clone(), inner;
    std::vector<cv::Point> ring;
    const int reach = cv::countNonZero(m_hole) > 20'000 ? 8 : 24; // else it takes too long
    while (cv::countNonZero(unknown) && !stop.stop_requested()) {
        cv::erode(unknown, inner, cv::Mat(), {-1, -1}, 1, cv::BORDER_CONSTANT, cv::Scalar(255));
        cv::findNonZero(unknown - inner, ring);
        std::vector<cv::Vec4s> found(ring.size());
        tbb::parallel_for(size_t(0), ring.size(), [&](size_t i) {
            const cv::Point center(std::clamp(ring[i].x, radius, pixels.cols - 1 - radius),
                std::clamp(ring[i].y, radius, pixels.rows - 1 - radius));
            const PartialPatch patch(pixels, unknown, center);
            const cv::Point best = bestNear(center, patch, pixels, m_isSource, reach);
            found[i] = pixels.at<cv::Vec4s>(best + ring[i] - center);
            if (center == ring[i])
                m_places.at<Place>(center) = best;
        });
        for (size_t i = 0; i < ring.size(); ++i)
            pixels.at<cv::Vec4s>(ring[i]) = found[i];
        unknown = inner.clone();
    }
    improve(pixels);
}

// ---- trying what neighbors have found, and chances

namespace {

using Spot = cv::Vec2i;

struct Search {
    const short* pixels;
    size_t step; // from row to row
    const uchar *isTarget, *isSource;
    Spot* places;
    const Spot* formerPlaces; // the rows above each part as they were before this search
    int* costs;
    int width, height;
    unsigned round;

    const short* patch(int x, int y) const
    {
        return pixels + (y - radius) * step + (x - radius) * channels;
    }
};

// The best source so far for one target.
struct Candidate {
    const Search& search;
    const short* patch;
    Spot place;
    int cost = INT_MAX;

    void compare(int x, int y)
    {
        const short *a = patch, *b = search.patch(x, y);
        int sum = 0;
        for (int row = 0; row < side && sum < cost; ++row, a += search.step, b += search.step) {
            int rowSum = 0;
            for (int i = 0; i < rowLength; ++i) {
                const short difference = short(a[i] - b[i]);
                rowSum += difference * difference;
            }
            sum += rowSum;
        }
        if (sum < cost) {
            cost = sum;
            place = Spot(x, y);
        }
    }
    void tryPlace(int x, int y)
    {
        if (x >= 0 && y >= 0 && x < search.width && y < search.height
            && search.isSource[size_t(y) * search.width + x])
            compare(x, y);
    }
};

}

static inline int randomStep(unsigned& state, int reach)
{
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return int(state % unsigned(2 * reach + 1)) - reach;
}

// Every other round goes backwards, so that what is found spreads in all directions.
static VECTORIZED void searchRows(const Search& search, int begin, int end)
{
    const int step = search.round % 2 ? -1 : 1, width = search.width;
    const int firstRow = step > 0 ? begin : end - 1;
    for (int row = 0; row < end - begin; ++row)
        for (int column = 0; column < width; ++column) {
            const int y = firstRow + row * step, x = step > 0 ? column : width - 1 - column;
            const size_t i = size_t(y) * width + x;
            if (!search.isTarget[i])
                continue;
            Candidate best{search, search.patch(x, y), {}};
            best.compare(search.places[i][0], search.places[i][1]);

            if (search.isTarget[i - step]) {
                const Spot& beside = search.places[i - step];
                best.tryPlace(beside[0] + step, beside[1]);
            }
            if (const size_t above = i - ptrdiff_t(step) * width; search.isTarget[above]) {
                // Another core may be writing the row above this part.
                const Spot& place = (row == 0 ? search.formerPlaces : search.places)[above];
                best.tryPlace(place[0], place[1] + step);
            }
            unsigned random = (unsigned(i) + 1) * 2654435761u ^ (search.round + 1) * 40503u;
            randomStep(random, 1);
            for (int reach = std::max(width, search.height); reach >= 1; reach /= 2) {
                const int dx = randomStep(random, reach), dy = randomStep(random, reach);
                best.tryPlace(best.place[0] + dx, best.place[1] + dy);
            }
            search.places[i] = best.place;
            search.costs[i] = best.cost;
        }
}

void Matches::find(const cv::Mat& pixels)
{
    static constexpr int part = 16; // rows; the same for any number of cores
    cv::Mat former(m_places.size(), m_places.type());
    for (int y = 0; y < former.rows; ++y)
        if (y % part == 0 || y % part == part - 1)
            m_places.row(y).copyTo(former.row(y));
    const Search search{pixels.ptr<short>(), pixels.step1(), m_isTarget.ptr(), m_isSource.ptr(),
        m_places.ptr<Place>(), former.ptr<Place>(), m_costs.ptr<int>(), pixels.cols, pixels.rows,
        m_round++};
    tbb::parallel_for(0, (pixels.rows + part - 1) / part,
        [&](int i) { searchRows(search, i * part, std::min((i + 1) * part, pixels.rows)); });
}
