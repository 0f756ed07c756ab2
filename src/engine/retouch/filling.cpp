#include "retouch/filling.h"

#include "light/forRows.h"
#include "retouch/Matches.h"
#include "retouch/seams.h"

#include <opencv2/imgproc.hpp>

#include <vector>

// The picture is first filled in a size where the hole is small, which settles the large shapes.
// Each larger size starts with what the one before has found.
static constexpr double smallestHole = 15; // from its edge to its middle
static constexpr int smallestSide = 24;
static constexpr int mostPixels
    = 600'000; // of a hole; what is larger keeps the places found so far

namespace {

struct Size {
    cv::Mat pixels; // as Matches needs them
    cv::Mat hole;
};

}

static int countHalvings(const cv::Mat& hole)
{
    cv::Mat distances;
    cv::distanceTransform(hole, distances, cv::DIST_L2, 3);
    double largest;
    cv::minMaxLoc(distances, nullptr, &largest);
    int count = 0;
    while (largest / (1 << count) > smallestHole
        && std::min(hole.rows, hole.cols) >> (count + 1) >= smallestSide)
        ++count;
    return count;
}

// How much neighbors differ on average in the surroundings of each pixel, of those that are known.
static cv::Mat liveliness(const cv::Mat& pixels, const cv::Mat& hole, int reach)
{
    cv::Mat grey, known, sum, count;
    cv::transform(pixels, grey, cv::Matx13f(0.3f, 0.6f, 0.1f));
    grey.convertTo(grey, CV_32F);
    cv::Mat(hole == 0).convertTo(known, CV_32F, 1 / 255.0);
    cv::Mat differences(pixels.size(), CV_32FC1, cv::Scalar(0));
    forRows(pixels.rows, [&](int begin, int end) {
        for (int y = std::max(begin, 1); y < end; ++y) {
            const float *row = grey.ptr<float>(y), *above = grey.ptr<float>(y - 1);
            const float *isKnown = known.ptr<float>(y), *isAboveKnown = known.ptr<float>(y - 1);
            float* difference = differences.ptr<float>(y);
            for (int x = 1; x < pixels.cols; ++x)
                difference[x] = isKnown[x]
                    * (std::abs(row[x] - row[x - 1]) * isKnown[x - 1]
                        + std::abs(row[x] - above[x]) * isAboveKnown[x]);
        }
    });
    cv::boxFilter(differences, sum, -1, {reach, reach});
    cv::boxFilter(known, count, -1, {reach, reach});
    return sum / cv::max(count, 1e-3f);
}

static Size fullSize(const cv::Mat& pixels, const cv::Mat& hole, int halvings)
{
    cv::Mat colors, lively = liveliness(pixels, hole, (1 << halvings) + 1);
    pixels.convertTo(colors, CV_16S, 2047 / 65535.0);
    lively.convertTo(lively, CV_16S, 10 * 2047 / 65535.0);
    Size size{{}, hole};
    cv::merge(std::vector<cv::Mat>{colors, cv::min(lively, 2047)}, size.pixels);
    return size;
}

// Only what is known altogether stays known.
static Size halved(const Size& from)
{
    Size half;
    cv::resize(from.pixels, half.pixels, from.pixels.size() / 2, 0, 0, cv::INTER_AREA);
    cv::resize(from.hole, half.hole, half.pixels.size(), 0, 0, cv::INTER_AREA);
    half.hole = half.hole > 0;
    return half;
}

// In pixels of the full picture, all lying outside the hole as those of the smaller one do.
static cv::Mat enlarged(const cv::Mat& offsets, cv::Size size)
{
    cv::Mat large;
    cv::resize(offsets, large, size, 0, 0, cv::INTER_NEAREST);
    return large * (size.width / offsets.cols);
}

static bool fillWholeSizes(cv::Mat& pixels, const cv::Mat& hole, int halvings, std::stop_token stop)
{
    std::vector<Size> sizes{fullSize(pixels, hole, halvings)};
    while (int(sizes.size()) <= halvings)
        sizes.push_back(halved(sizes.back()));
    while (sizes.size() > 1 && !Matches(sizes.back().hole).canFill())
        sizes.pop_back();

    Matches matches(sizes.back().hole);
    if (!matches.canFill())
        return false;
    matches.start(sizes.back().pixels);
    for (int round = 0; round < 8; ++round)
        matches.improve(sizes.back().pixels);
    while (sizes.size() > 1 && cv::countNonZero(sizes[sizes.size() - 2].hole) <= mostPixels) {
        sizes.pop_back();
        Matches finer(sizes.back().hole);
        finer.startFrom(matches, sizes.back().pixels);
        for (int round = 0; round < std::min(2 * int(sizes.size()), 6); ++round) {
            if (stop.stop_requested())
                return false;
            finer.improve(sizes.back().pixels);
        }
        matches = std::move(finer);
    }
    moveInto(pixels, hole, enlarged(matches.offsets(sizes.back().pixels), hole.size()));
    return true;
}

bool fillHole(cv::Mat& pixels, const cv::Mat& hole, std::stop_token stop)
{
    const int halvings = countHalvings(hole), step = 1 << halvings;
    const int right = -hole.cols & (step - 1), bottom = -hole.rows & (step - 1);
    cv::Mat wholePixels, wholeHole;
    cv::copyMakeBorder(pixels, wholePixels, 0, bottom, 0, right, cv::BORDER_REFLECT);
    cv::copyMakeBorder(hole, wholeHole, 0, bottom, 0, right, cv::BORDER_REFLECT);
    if (!fillWholeSizes(wholePixels, wholeHole, halvings, stop))
        return false;
    wholePixels(cv::Rect({}, pixels.size())).copyTo(pixels, hole);
    return true;
}
