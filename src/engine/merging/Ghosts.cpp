#include "merging/Ghosts.h"

#include "merging/Claim.h"
#include "merging/DuskPlaces.h"
#include "merging/beyondReference.h"
#include "merging/filteredInRows.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>
#include <tbb/parallel_invoke.h>

// Short numbers keep maps small while ghosts are looked for: this one where something moved.
static constexpr float moved = 65535;

static cv::Mat disc(int size) { return cv::getStructuringElement(cv::MORPH_ELLIPSE, {size, size}); }

static cv::Mat dilated(const cv::Mat& map, const cv::Mat& around)
{
    return filteredInRows(
        map, [&](const cv::Mat& from, cv::Mat& to) { cv::dilate(from, to, around); });
}

static VECTORIZED void findBeyond(
    const float* stops, float from, float to, ushort* __restrict out, int count)
{
    for (int x = 0; x < count; ++x)
        out[x] = ushort(moved * smoothstep(from, to, stops[x]) + 0.5f);
}

static cv::Mat beyond(const cv::Mat& stops, float from, float to)
{
    cv::Mat result(stops.size(), CV_16UC1);
    forRows(stops.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            findBeyond(stops.ptr<float>(y), from, to, result.ptr<ushort>(y), stops.cols);
    });
    const cv::Mat speck = disc(3); // single ones are noise
    return dilated(
        filteredInRows(
            result, [&](const cv::Mat& rows, cv::Mat& eroded) { cv::erode(rows, eroded, speck); }),
        speck);
}

// What moved has a soft edge beyond what could be told apart. Where its glow fades on even, dark
// ground, the ghost goes on as long as there is any difference.
static cv::Mat ghostOf(
    const cv::Mat& stops, float tolerance, const CalmFrame& dark, const CalmFrame& even)
{
    cv::Mat ghost = beyond(stops, 0.7f * tolerance, 1.3f * tolerance);
    cv::Mat glow = beyond(stops, 0.15f * tolerance, 0.45f * tolerance);
    forPlaces(glow.size(), [&](int place) {
        if (ushort& here = glow.ptr<ushort>()[place]; here > 0)
            here = ushort(here * evenDark(dark, even, place) + 0.5f);
    });
    const cv::Mat step = cv::Mat::ones(13, 13, CV_8U);
    for (int i = 0; i < 6; ++i)
        ghost = cv::max(ghost, cv::min(dilated(ghost, step), glow));
    ghost = dilated(ghost, disc(9));
    cv::Mat shares(ghost.size(), CV_32FC1);
    forPlaces(ghost.size(),
        [&](int place) { shares.ptr<float>()[place] = ghost.ptr<ushort>()[place] / moved; });
    return filteredInRows(
        shares, [](const cv::Mat& from, cv::Mat& to) { cv::GaussianBlur(from, to, {}, 1.5); });
}

// Nothing where the frame has no pixels, unless no frame has any.
static void removeUncovered(const cv::Mat& values, cv::Mat& trust)
{
    for (int y = 0; y < trust.rows; ++y)
        for (int x = 0; x < trust.cols; ++x)
            if (values.ptr<float>(y)[3 * x] < 0)
                trust.at<float>(y, x) = 1e-9f;
}

static bool isFullyCovered(const cv::Mat& values)
{
    const int right = values.cols - 1, bottom = values.rows - 1;
    const auto isCovered = [&](int x, int y) { return values.ptr<float>(y)[3 * x] >= 0; };
    return isCovered(0, 0) && isCovered(right, 0) && isCovered(0, bottom)
        && isCovered(right, bottom);
}

// Frames are compared with what is known of each place: what the reference tells, and where it is
// black or clipped, the nearest frame that isn't.
static std::vector<cv::Mat> trustBesideGhosts(const std::vector<cv::Mat>& reducedFrames,
    const std::vector<MergeFrame>& frames, int reference, const std::vector<int>& amounts,
    int reduction)
{
    constexpr float tolerances[] = {0.8f, 0.45f, 0.25f}; // stops
    std::vector<cv::Mat> trust(frames.size());
    const CalmFrame own = calmFrame(reducedFrames[reference], reduction);
    const Claim ofReference = Claims(own, frames[reference]).all();
    const Claim wide = ofReference.widened();
    const auto follow = [&](int direction, int end) {
        Claim known = ofReference, wideKnown = wide;
        for (int i = reference + direction; i != end; i += direction) {
            const CalmFrame calm = calmFrame(reducedFrames[i], reduction);
            Claims claims(calm, frames[i]);
            claims.allowForTones(known);
            const cv::Mat ghost = ghostOf(claims.contradiction(wideKnown),
                tolerances[std::clamp(amounts[i], 0, 2)], own, direction > 0 ? calm : own);
            if (amounts[i] >= 0)
                trust[i] = 1 - ghost;
            if (i + direction == end)
                break;
            known = claims.completing(known, ghost);
            wideKnown = known.widened();
        }
    };
    tbb::parallel_invoke([&] { follow(-1, -1); }, [&] { follow(1, int(frames.size())); });
    return trust;
}

Trust trustIn(const std::vector<cv::Mat>& reducedFrames, const std::vector<MergeFrame>& frames,
    int reference, const std::vector<int>& amounts, int reduction)
{
    Trust trust{reduction, std::vector<cv::Mat>(frames.size()), {}, {}};
    const bool removesGhosts
        = std::any_of(amounts.begin(), amounts.end(), [](int amount) { return amount >= 0; });
    if (removesGhosts)
        trust.ofFrames = trustBesideGhosts(reducedFrames, frames, reference, amounts, reduction);
    tbb::parallel_for(0, int(frames.size()), [&](int i) {
        const cv::Mat& values = reducedFrames[i];
        if (isFullyCovered(values))
            return;
        if (trust.ofFrames[i].empty())
            trust.ofFrames[i] = cv::Mat(values.size(), CV_32FC1, cv::Scalar(1));
        removeUncovered(values, trust.ofFrames[i]);
    });
    const bool isTrustedEverywhere = std::ranges::all_of(trust.ofFrames, &cv::Mat::empty);
    tbb::parallel_invoke(
        [&] {
            if (!isTrustedEverywhere)
                trust.beyondReference
                    = beyondReference(reducedFrames, frames, reference, trust.ofFrames);
        },
        [&] {
            if (removesGhosts)
                trust.dusk = duskPlacesIn(reducedFrames, frames, reference, trust.ofFrames);
        });
    return trust;
}
