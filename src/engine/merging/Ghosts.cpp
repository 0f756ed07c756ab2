#include "merging/Ghosts.h"

#include "light/forRows.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>
#include <tbb/parallel_invoke.h>

// What a frame says of the light at each place: in stops, not less and not more than this.
struct Claim {
    cv::Mat least, most; // CV_32FC3
};

static constexpr float unknown = 99;

static Claim claimOf(const cv::Mat& values, const MergeFrame& frame)
{
    Claim claim{cv::Mat(values.size(), CV_32FC3), cv::Mat(values.size(), CV_32FC3)};
    const float gains[3] = {frame.gain.r, frame.gain.g, frame.gain.b};
    const float full[3] = {frame.clippedFrom.r, frame.clippedFrom.g, frame.clippedFrom.b};
    forRows(values.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y) {
            const float* value = values.ptr<float>(y);
            float *least = claim.least.ptr<float>(y), *most = claim.most.ptr<float>(y);
            for (int i = 0; i < 3 * values.cols; ++i) {
                const float light = (*frame.curve)(value[i]) * gains[i % 3] + 1e-4f;
                const float stops = fastLog2(light) - float(frame.stops);
                least[i] = value[i] < 10 / 255.f ? -unknown : stops;
                most[i] = value[i] > 236 / 255.f * full[i % 3] || value[i] < 0 ? unknown : stops;
            }
        }
    });
    return claim;
}

// How far two frames contradict each other, in stops, turned into 0 to 1.
static cv::Mat contradiction(const Claim& claim, const Claim& reference, float tolerance)
{
    cv::Mat ghost(claim.least.size(), CV_32FC1);
    forRows(ghost.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y) {
            const float *least = claim.least.ptr<float>(y), *most = claim.most.ptr<float>(y);
            const float *referenceLeast = reference.least.ptr<float>(y),
                        *referenceMost = reference.most.ptr<float>(y);
            float* out = ghost.ptr<float>(y);
            for (int x = 0; x < ghost.cols; ++x) {
                float gap = 0;
                for (int i = 3 * x; i < 3 * x + 3; ++i)
                    gap = std::max({gap, referenceLeast[i] - most[i], least[i] - referenceMost[i]});
                out[x] = smoothstep(0.7f * tolerance, 1.3f * tolerance, gap);
            }
        }
    });
    return ghost;
}

static cv::Mat disc(int size) { return cv::getStructuringElement(cv::MORPH_ELLIPSE, {size, size}); }

// Single specks are noise; what moved has a soft edge beyond what could be told apart.
static cv::Mat grown(cv::Mat ghost)
{
    cv::morphologyEx(ghost, ghost, cv::MORPH_OPEN, disc(3));
    cv::dilate(ghost, ghost, disc(9));
    cv::GaussianBlur(ghost, ghost, {}, 1.5);
    return ghost;
}

// 0 where the frame has no pixels.
static void removeUncovered(const cv::Mat& values, cv::Mat& trust)
{
    for (int y = 0; y < trust.rows; ++y)
        for (int x = 0; x < trust.cols; ++x)
            if (values.ptr<float>(y)[3 * x] < 0)
                trust.at<float>(y, x) = 0;
}

static bool isFullyCovered(const cv::Mat& values)
{
    const int right = values.cols - 1, bottom = values.rows - 1;
    const auto isCovered = [&](int x, int y) { return values.ptr<float>(y)[3 * x] >= 0; };
    return isCovered(0, 0) && isCovered(right, 0) && isCovered(0, bottom)
        && isCovered(right, bottom);
}

// ---- where the reference is clipped and stands alone

// Spreads known values (with their weights as fourth channel) over the whole picture.
static cv::Mat spread(const cv::Mat& known)
{
    std::vector<cv::Mat> levels{known};
    while (std::min(levels.back().cols, levels.back().rows) > 2) {
        cv::Mat half;
        cv::pyrDown(levels.back(), half);
        levels.push_back(half);
    }
    cv::Mat result = cv::Mat::zeros(levels.back().size(), CV_32FC4);
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) {
        cv::Mat coarse;
        if (result.size() != level->size())
            cv::pyrUp(result, coarse, level->size());
        else
            coarse = result;
        result = cv::Mat(level->size(), CV_32FC4);
        for (int i = 0; i < int(level->total()); ++i) {
            const cv::Vec4f here = level->ptr<cv::Vec4f>()[i], around = coarse.ptr<cv::Vec4f>()[i];
            const float weight = here[3], share = std::min(4 * weight, 1.f);
            result.ptr<cv::Vec4f>()[i]
                = weight > 1e-5f ? here * (share / weight) + around * (1 - share) : around;
        }
    }
    return result;
}

// The light of all frames at one place of the reduced picture.
static Color mergedAt(int place, const std::vector<cv::Mat>& reduced,
    const std::vector<MergeFrame>& frames, const std::vector<cv::Mat>& trust)
{
    Color sum;
    float weights = 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        const float* value = reduced[i].ptr<float>() + 3 * place;
        if (value[0] < 0)
            continue;
        const LightCurve& curve = *frames[i].curve;
        const Color light{curve(value[0]), curve(value[1]), curve(value[2])};
        const Color full = frames[i].clippedFrom;
        const float brightest = std::max({value[0] / full.r, value[1] / full.g, value[2] / full.b});
        const float time = float(std::exp2(frames[i].stops));
        const float weight = std::max(weightOfPixel(brightest, largest(light), time),
                                 frames[i].isDarkest ? 1e-4f * time : 1e-7f)
            * (trust[i].empty() ? 1 : trust[i].ptr<float>()[place]);
        sum = sum + light * frames[i].gain * (weight / time);
        weights += weight;
    }
    return sum * (1 / std::max(weights, 1e-20f));
}

static cv::Mat beyondReference(const std::vector<cv::Mat>& reduced,
    const std::vector<MergeFrame>& frames, int reference, const std::vector<cv::Mat>& trust)
{
    const MergeFrame& own = frames[reference];
    const auto clipping = [](const cv::Mat& values, const Color& full, int place) {
        const float* value = values.ptr<float>() + 3 * place;
        return smoothstep(232 / 255.f, 250 / 255.f,
            std::max({value[0] / full.r, value[1] / full.g, value[2] / full.b}));
    };
    cv::Mat known(reduced[reference].size(), CV_32FC4, cv::Scalar::all(0));
    cv::Mat missing(known.size(), CV_32FC1, cv::Scalar(0));
    forRows(known.rows, [&](int begin, int end) {
        for (int place = begin * known.cols; place < end * known.cols; ++place) {
            const float clipped = clipping(reduced[reference], own.clippedFrom, place);
            if (clipped <= 0)
                continue;
            float helped = 0;
            for (int i = 0; i < reference; ++i) // darker ones
                if (reduced[i].ptr<float>()[3 * place] >= 0)
                    helped = std::max(helped, trust[i].empty() ? 1 : trust[i].ptr<float>()[place]);
            missing.ptr<float>()[place] = clipped * (1 - helped);
            if (helped < 0.99f)
                continue;
            const float* value = reduced[reference].ptr<float>() + 3 * place;
            const Color light = mergedAt(place, reduced, frames, trust);
            const auto stops = [&](float merged, float ofReference) {
                return fastLog2((merged + 1e-4f) / ((*own.curve)(ofReference) + 1e-4f)) * clipped;
            };
            known.ptr<cv::Vec4f>()[place] = {stops(light.r, value[0]), stops(light.g, value[1]),
                stops(light.b, value[2]), clipped};
        }
    });
    if (cv::countNonZero(missing) == 0)
        return {};
    cv::Mat result = spread(known);
    const int fromTo[] = {0, 3};
    cv::mixChannels(&missing, 1, &result, 1, fromTo, 1);
    return result;
}

Trust trustIn(const std::vector<cv::Mat>& reducedFrames, const std::vector<MergeFrame>& frames,
    int reference, const std::vector<int>& amounts, int reduction)
{
    constexpr float tolerances[] = {0.8f, 0.45f, 0.25f}; // stops
    Trust trust{reduction, std::vector<cv::Mat>(frames.size()), {}};
    const bool findsGhosts
        = std::any_of(amounts.begin(), amounts.end(), [](int a) { return a >= 0; });
    Claim ownClaim;
    if (findsGhosts) {
        ownClaim = claimOf(reducedFrames[reference], frames[reference]);
        tbb::parallel_invoke([&] { cv::erode(ownClaim.least, ownClaim.least, disc(5)); },
            [&] { cv::dilate(ownClaim.most, ownClaim.most, disc(5)); });
    }
    tbb::parallel_for(0, int(frames.size()), [&](int i) {
        if (i == reference)
            return;
        const cv::Mat& values = reducedFrames[i];
        if (amounts[i] >= 0)
            trust.ofFrames[i] = 1
                - grown(contradiction(
                    claimOf(values, frames[i]), ownClaim, tolerances[std::min(amounts[i], 2)]));
        if (isFullyCovered(values))
            return;
        if (trust.ofFrames[i].empty())
            trust.ofFrames[i] = cv::Mat(values.size(), CV_32FC1, cv::Scalar(1));
        removeUncovered(values, trust.ofFrames[i]);
    });
    if (std::any_of(trust.ofFrames.begin(), trust.ofFrames.end(),
            [](const cv::Mat& map) { return !map.empty(); }))
        trust.beyondReference = beyondReference(reducedFrames, frames, reference, trust.ofFrames);
    return trust;
}
