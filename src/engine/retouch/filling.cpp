#include "retouch/filling.h"

#include "light/forRows.h"
#include "retouch/Matches.h"
#include "retouch/drawingLines.h"
#include "retouch/seams.h"

#include <opencv2/imgproc.hpp>

#include <vector>

// The picture is first filled in a size where the hole is small, which settles the large shapes.
// Each larger size starts with what the one before has found.
static constexpr double smallestHole = 15; // from its edge to its middle
static constexpr int smallestSide = 24;
// The largest hole for which matches are searched; a larger size keeps the places found before.
static constexpr int mostPixels = 600'000;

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
    while (largest / (1 << count) > (count == 0 ? 3 : smallestHole)
        && std::min(hole.rows, hole.cols) >> (count + 1) >= smallestSide)
        ++count;
    return count;
}

// How much neighbors differ on average in the surroundings of each pixel, of those that are known.
static cv::Mat liveliness(const cv::Mat& pixels, const cv::Mat& hole, cv::Size smallest)
{
    cv::Mat differences(pixels.size(), CV_32FC2, cv::Scalar::all(0)); // and how many there are
    forRows(pixels.rows, [&](int begin, int end) {
        for (int y = std::max(begin, 1); y < end; ++y)
            for (int x = 1; x < pixels.cols; ++x) {
                if (hole.at<uchar>(y, x) || hole.at<uchar>(y, x - 1) || hole.at<uchar>(y - 1, x))
                    continue;
                const auto green = [&](int ofY, int ofX) { // stands for all
                    return float(pixels.at<cv::Vec3w>(ofY, ofX)[1]);
                };
                differences.at<cv::Vec2f>(y, x) = {std::abs(green(y, x) - green(y, x - 1))
                        + std::abs(green(y, x) - green(y - 1, x)),
                    1};
            }
    });
    cv::Mat means, result;
    cv::resize(differences, means, smallest, 0, 0, cv::INTER_AREA);
    cv::blur(means, means, {3, 3});
    cv::resize(means, result, pixels.size(), 0, 0, cv::INTER_LINEAR);
    return result;
}

static Size fullSize(const cv::Mat& pixels, const cv::Mat& hole, int halvings)
{
    const cv::Mat lively = liveliness(pixels, hole, pixels.size() / (1 << halvings));
    Size size{cv::Mat(pixels.size(), CV_16SC4), hole};
    forRows(pixels.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < pixels.cols; ++x) {
                const auto& color = pixels.at<cv::Vec3w>(y, x);
                const auto& differences = lively.at<cv::Vec2f>(y, x);
                const float mean = differences[0] / std::max(differences[1], 1e-3f);
                size.pixels.at<cv::Vec4s>(y, x) = {short(color[0] / 32), short(color[1] / 32),
                    short(color[2] / 32), short(std::min(mean * 10 / 32, 2047.f))};
            }
    });
    return size;
}

// A pixel is known only if all four that it is made of are known.
static Size halved(const Size& from)
{
    Size half;
    cv::resize(from.pixels, half.pixels, from.pixels.size() / 2, 0, 0, cv::INTER_AREA);
    cv::resize(from.hole, half.hole, half.pixels.size(), 0, 0, cv::INTER_AREA);
    half.hole = half.hole > 0;
    return half;
}

// Offsets of a smaller size, in pixels of a larger one. They still lead out of the hole.
static cv::Mat enlarged(const cv::Mat& offsets, cv::Size size)
{
    cv::Mat large;
    cv::resize(offsets, large, size, 0, 0, cv::INTER_NEAREST);
    return large * (size.width / offsets.cols);
}

static std::vector<Size> sizesOf(const cv::Mat& pixels, const cv::Mat& hole, int halvings)
{
    std::vector<Size> sizes{fullSize(pixels, hole, halvings)};
    while (int(sizes.size()) <= halvings)
        sizes.push_back(halved(sizes.back()));
    while (sizes.size() > 1 && !Matches(sizes.back().hole).canFill())
        sizes.pop_back();
    return sizes;
}

static Matches fillSmallest(Size& size, std::stop_token stop)
{
    Matches matches(size.hole);
    matches.start(size.pixels, stop);
    for (int round = 0; round < 12; ++round)
        matches.improve(size.pixels);
    return matches;
}

static cv::Mat displayValues(const cv::Mat& pixels) // of those that Matches needs
{
    cv::Mat colors(pixels.size(), CV_16SC3), result;
    cv::mixChannels({pixels}, {colors}, {0, 0, 1, 1, 2, 2});
    colors.convertTo(result, CV_16U, 32);
    return result;
}

// Draws the lines that a first filling has cut. Gives what is left of the hole.
static cv::Mat drawLinesCutBy(const FilledHole& small, cv::Mat& pixels, const cv::Mat& hole)
{
    const std::vector<CrossingLine> lines = cutLines(small, {pixels, hole});
    if (lines.empty())
        return hole;
    return drawLines(pixels, hole, lines, float(hole.cols) / float(small.hole.cols));
}

static bool fillWholeSizes(cv::Mat& pixels, cv::Mat hole, int halvings, std::stop_token stop)
{
    std::vector<Size> sizes = sizesOf(pixels, hole, halvings);
    if (!Matches(sizes.back().hole).canFill() || cv::countNonZero(sizes.back().hole) > mostPixels)
        return false;
    FilledHole small{.before = displayValues(sizes.back().pixels), .hole = sizes.back().hole};
    Matches matches = fillSmallest(sizes.back(), stop);
    small.after = displayValues(sizes.back().pixels);
    const cv::Mat rest = drawLinesCutBy(small, pixels, hole);
    const int left = cv::countNonZero(rest);
    if (left == 0)
        return true;
    if (left < cv::countNonZero(hole)) {
        hole = rest;
        sizes = sizesOf(pixels, hole, halvings);
        matches = fillSmallest(sizes.back(), stop);
    }
    while (sizes.size() > 1 && cv::countNonZero(sizes[sizes.size() - 2].hole) <= mostPixels) {
        sizes.pop_back();
        Matches finer(sizes.back().hole);
        finer.startFrom(matches, sizes.back().pixels);
        for (int round = 0; round < std::min(2 * int(sizes.size()), 12); ++round) {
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
