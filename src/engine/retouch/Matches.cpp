/*
 * Fills a hole with pixels that patches outside it propose, and reads offsets from the same
 * findings. The constructor marks which centers are targets and which can be sources. m_places and
 * m_costs hold the source chosen for a target and how much the two differ; fill reads both through
 * votersFor, so they have to be set before it. startFrom takes them over from a match in half the
 * size, while improve and offsets search again first.
 */
#include "retouch/Matches.h"

#include "light/fast.h"
#include "light/forRows.h"

#include <opencv2/imgproc.hpp>

#include <array>

static void clearBorder(cv::Mat& mask, int width)
{
    // A mask that is no more than 2 * width wide or high has no inside and becomes all zero.
    cv::Mat inner = cv::Mat::zeros(mask.size(), mask.type());
    if (mask.rows > 2 * width && mask.cols > 2 * width) {
        const cv::Rect rest(width, width, mask.cols - 2 * width, mask.rows - 2 * width);
        mask(rest).copyTo(inner(rest));
    }
    mask = inner;
}

// m_hole shares its pixels with the caller's matrix, as copies of a cv::Mat do, so that matrix
// must not change while this object is in use.
Matches::Matches(const cv::Mat& hole)
    : m_hole(hole)
    , m_places(hole.size(), CV_32SC2, cv::Scalar::all(0))
    , m_costs(hole.size(), CV_32SC1, cv::Scalar(0))
{
    // A center is a target if a hole pixel lies at most radius away in x and in y. What remains
    // are centers whose whole patch is free of the hole.
    cv::dilate(hole, m_isTarget, cv::Mat::ones(side, side, CV_8U));
    m_isSource = ~m_isTarget;
    clearBorder(m_isTarget, radius); // patches lie inside the picture
    clearBorder(m_isSource, radius);

    m_canFill = cv::countNonZero(m_isSource) > 0;

    cv::distanceTransform(hole, m_trust, cv::DIST_L2, 3);
    // Outside the hole the distance is 0 and the trust 1; 5 pixels inside it is about exp(-2) =
    // 0.14. The cap of 60 keeps it above zero in deep holes, where fill still has to divide by a
    // sum of weights.
    cv::exp(cv::min(m_trust, 60) * -0.4, m_trust);
}

template <class F> void Matches::forHole(F f) const
{
    // Rows run at the same time, so f may only write what belongs to its own pixel.
    forRows(m_hole.rows, [&](int begin, int end) {
        for (cv::Point pixel(0, begin); pixel.y < end; ++pixel.y)
            for (pixel.x = 0; pixel.x < m_hole.cols; ++pixel.x)
                if (m_hole.at<uchar>(pixel))
                    f(pixel);
    });
}

void Matches::startFrom(const Matches& half, cv::Mat& pixels)
{
    forRows(m_hole.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < m_hole.cols; ++x) {
                if (!m_isTarget.at<uchar>(y, x))
                    continue;
                // Pixel (41, 30) asks (20, 15); a source (50, 12) found there becomes (101, 24),
                // since the odd x is kept. The clamp needs half to be at least side pixels wide
                // and high.
                const cv::Point below(std::clamp(x / 2, radius, half.m_hole.cols - 1 - radius),
                    std::clamp(y / 2, radius, half.m_hole.rows - 1 - radius));
                m_places.at<Place>(y, x) = half.m_places.at<Place>(below) * 2 + Place(x % 2, y % 2);
                m_costs.at<int>(y, x) = half.m_costs.at<int>(below);
            }
    });
    fill(pixels);
}

void Matches::improve(cv::Mat& pixels)
{
    find(pixels);
    find(pixels);
    fill(pixels);
}

// ---- filling

// What the patches around a pixel of the hole want it to be.
struct Matches::Voters {
    std::array<Place, side * side> sources;
    std::array<int, side * side> costs;
    std::array<float, side * side> trust;
    int count = 0;
};

Matches::Voters Matches::votersFor(cv::Point pixel) const
{
    Voters voters;
    const int right = std::min(pixel.x + radius, m_hole.cols - 1);
    const int bottom = std::min(pixel.y + radius, m_hole.rows - 1);
    for (int y = std::max(pixel.y - radius, 0); y <= bottom; ++y)
        for (int x = std::max(pixel.x - radius, 0); x <= right; ++x)
            if (m_isTarget.at<uchar>(y, x)) {
                // The source pixel sits in its patch where the pixel sits in the target patch: for
                // pixel (20, 10), center (18, 11) and place (50, 40) it is (52, 39).
                voters.sources[voters.count]
                    = m_places.at<Place>(y, x) + Place(pixel.x - x, pixel.y - y);
                voters.trust[voters.count] = m_trust.at<float>(y, x);
                voters.costs[voters.count++] = m_costs.at<int>(y, x);
            }
    return voters;
}

void Matches::fill(cv::Mat& pixels) const
{
    forHole([&](cv::Point pixel) {
        const Voters voters = votersFor(pixel);
        std::array<int, side* side> sorted = voters.costs;
        // The cost that three quarters of the voters stay below sets the scale: a voter with just
        // this cost gets exp(-0.5), about 0.61, before trust. With 49 voters it is number 36,
        // counted from 0. The maximum with 1 avoids a division by zero when the patches match
        // exactly.
        const auto middle = sorted.begin() + voters.count * 3 / 4;
        std::nth_element(sorted.begin(), middle, sorted.begin() + voters.count);
        const float factor = -0.5f / float(std::max(*middle, 1));
        cv::Vec4f sum;
        float weights = 0;
        for (int i = 0; i < voters.count; ++i) {
            const float weight = fastExp(float(voters.costs[i]) * factor) * voters.trust[i];
            const Place& source = voters.sources[i];
            sum += cv::Vec4f(pixels.at<cv::Vec4s>(source[1], source[0])) * weight;
            weights += weight;
        }
        pixels.at<cv::Vec4s>(pixel) = cv::Vec4s(sum / weights);
    });
}

cv::Mat Matches::offsets(const cv::Mat& pixels)
{
    find(pixels);
    cv::Mat offsets(m_hole.size(), CV_32SC2, cv::Scalar::all(0));
    forHole([&](cv::Point pixel) {
        const Voters voters = votersFor(pixel);
        // Takes the one cheapest voter instead of a mean, because an offset has to name a single
        // real pixel. The first one wins a tie.
        const auto best
            = std::min_element(voters.costs.begin(), voters.costs.begin() + voters.count);
        offsets.at<Place>(pixel)
            = voters.sources[best - voters.costs.begin()] - Place(pixel.x, pixel.y);
    });
    return offsets;
}
