#include "merging/Ghosts.h"

#include "light/Distribution.h"
#include "merging/CalmFrame.h"
#include "merging/DuskPlaces.h"
#include "merging/filteredInRows.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>
#include <tbb/parallel_invoke.h>

// What a frame says of the light at each place: in stops, not less and not more than this.
struct Claim {
    cv::Mat least, most; // CV_32FC3
};

static constexpr float unknown = 99;

static cv::Mat disc(int size) { return cv::getStructuringElement(cv::MORPH_ELLIPSE, {size, size}); }

// Below this light nobody can tell noise and glare from it. The black of scanned film, which its
// curve takes away, is not the same in all colors.
static float blackOf(const LightCurve& curve) { return curve(0.02f) > 1e-5f ? 0.001f : 0.003f; }

// A value may be wrong by as much as the noise, which tells a lot in the dark only.
static Claim claimOf(const CalmFrame& calm, const MergeFrame& frame)
{
    const cv::Mat& values = calm.values;
    Claim claim{cv::Mat(values.size(), CV_32FC3), cv::Mat(values.size(), CV_32FC3)};
    const float black = blackOf(*frame.curve);
    const LightCurve stops = LightCurve::fromFunction([&](float value) {
        return std::log2(std::max((*frame.curve)(value), black)) - float(frame.stops);
    });
    const float gains[3]
        = {std::log2(frame.gain.r), std::log2(frame.gain.g), std::log2(frame.gain.b)};
    const Color full = frame.clippedFrom * (236 / 255.f);
    const float clipped[3] = {full.r, full.g, full.b};
    const auto claimPixel = [&](const float* value, float noise, float* least, float* most) {
        const bool isClipped
            = value[0] > clipped[0] || value[1] > clipped[1] || value[2] > clipped[2];
        for (int i = 0; i < 3; ++i) {
            // Cameras change the other colors where one is clipped.
            const bool isAnything
                = isClipped ? value[i] <= clipped[i] : stops(value[i]) <= stops.light[0];
            least[i]
                = isAnything ? -unknown : stops(std::min(value[i], clipped[i]) - noise) + gains[i];
            most[i] = isClipped || value[i] < 0 ? unknown : stops(value[i] + noise) + gains[i];
        }
    };
    forRows(values.rows, [&](int begin, int end) {
        for (int place = begin * values.cols; place < end * values.cols; ++place)
            claimPixel(values.ptr<float>() + 3 * place, calm.noise.ptr<float>()[place],
                claim.least.ptr<float>() + 3 * place, claim.most.ptr<float>() + 3 * place);
    });
    return claim;
}

// What most of them differ by at least, in one direction. In a frame that is nearly all clipped,
// half of a tone may be something that moved.
static float usualDifference(const std::vector<float>& found)
{
    const Distribution differences(found);
    return clamped(clamped(0, differences.quantile(0.3), differences.quantile(0.7)), -3, 3);
}

// No curve is known exactly: what most places of about the same tone differ by is nothing that
// moved.
static void allowForTones(Claim& claim, const Claim& known, const cv::Mat& values)
{
    constexpr int bins = 32, nearby = 3;
    std::array<std::vector<float>, bins> found;
    const float *value = values.ptr<float>(), *knownLeast = known.least.ptr<float>(),
                *knownMost = known.most.ptr<float>();
    float *least = claim.least.ptr<float>(), *most = claim.most.ptr<float>();
    for (size_t i = 0; i < 3 * values.total(); i += 61) {
        if (std::min(least[i], knownLeast[i]) == -unknown
            || std::max(most[i], knownMost[i]) == unknown)
            continue;
        const int bin = std::clamp(int(value[i] * bins), 0, bins - 1);
        for (int j = std::max(bin - nearby, 0); j <= std::min(bin + nearby, bins - 1); ++j)
            found[j].push_back((least[i] + most[i] - knownLeast[i] - knownMost[i]) / 2);
    }

    std::array<float, bins> differences{};
    int last = -1;
    for (int bin = 0; bin < bins; ++bin)
        if (found[bin].size() > 50) {
            differences[bin] = usualDifference(found[bin]);
            for (int i = last < 0 ? 0 : bin; i < bin; ++i)
                differences[i] = differences[bin];
            last = bin;
        } else if (last >= 0)
            differences[bin] = differences[last];
    forRows(values.rows, [&](int begin, int end) {
        for (size_t i = size_t(begin) * 3 * values.cols; i < size_t(end) * 3 * values.cols; ++i) {
            const float place = clamped(value[i] * bins - 0.5f, 0, bins - 1.001f);
            const int bin = int(place);
            const float difference = mix(differences[bin], differences[bin + 1], place - bin);
            if (least[i] > -unknown)
                least[i] -= std::max(difference, 0.f);
            if (most[i] < unknown)
                most[i] -= std::min(difference, 0.f);
        }
    });
}

static cv::Mat dilated(const cv::Mat& plane, const cv::Mat& around)
{
    return filteredInRows(
        plane, [&](const cv::Mat& from, cv::Mat& to) { cv::dilate(from, to, around); });
}

// The claim as wide as those around it: edges never lie over each other exactly.
static Claim widened(const Claim& claim)
{
    const cv::Mat around = disc(5);
    return {filteredInRows(claim.least,
                [&](const cv::Mat& from, cv::Mat& to) { cv::erode(from, to, around); }),
        dilated(claim.most, around)};
}

// Where a color was black or clipped so far, the next frame that agrees speaks for it.
static Claim completed(const Claim& known, const Claim& next, const cv::Mat& ghost)
{
    Claim result{known.least.clone(), known.most.clone()};
    forRows(ghost.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y) {
            const float* moved = ghost.ptr<float>(y);
            const float *nextLeast = next.least.ptr<float>(y), *nextMost = next.most.ptr<float>(y);
            float *least = result.least.ptr<float>(y), *most = result.most.ptr<float>(y);
            for (int i = 0; i < 3 * ghost.cols; ++i)
                if (moved[i / 3] < 0.5f && (least[i] == -unknown || most[i] == unknown)
                    && nextLeast[i] > -unknown && nextMost[i] < unknown) {
                    least[i] = nextLeast[i];
                    most[i] = nextMost[i];
                }
        }
    });
    return result;
}

// By how many stops two frames contradict each other.
static cv::Mat contradiction(const Claim& claim, const Claim& reference)
{
    cv::Mat stops(claim.least.size(), CV_32FC1);
    forRows(stops.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y) {
            const float *least = claim.least.ptr<float>(y), *most = claim.most.ptr<float>(y);
            const float *referenceLeast = reference.least.ptr<float>(y),
                        *referenceMost = reference.most.ptr<float>(y);
            float* out = stops.ptr<float>(y);
            for (int x = 0; x < stops.cols; ++x) {
                float gap = 0;
                for (int i = 3 * x; i < 3 * x + 3; ++i)
                    gap = std::max({gap, referenceLeast[i] - most[i], least[i] - referenceMost[i]});
                out[x] = gap;
            }
        }
    });
    return stops;
}

static cv::Mat beyond(const cv::Mat& stops, float from, float to)
{
    cv::Mat result(stops.size(), CV_32FC1);
    forRows(stops.rows, [&](int begin, int end) {
        for (int i = begin * stops.cols; i < end * stops.cols; ++i)
            result.ptr<float>()[i] = smoothstep(from, to, stops.ptr<float>()[i]);
    });
    const cv::Mat speck = disc(3); // single ones are noise
    return dilated(
        filteredInRows(
            result, [&](const cv::Mat& rows, cv::Mat& eroded) { cv::erode(rows, eroded, speck); }),
        speck);
}

// What moved has a soft edge beyond what could be told apart. Where its glow fades on even, dark
// ground, the ghost goes on as long as there is any difference.
static cv::Mat ghostOf(const cv::Mat& stops, float tolerance, const cv::Mat& evenDark)
{
    cv::Mat ghost = beyond(stops, 0.7f * tolerance, 1.3f * tolerance);
    const cv::Mat glow = beyond(stops, 0.15f * tolerance, 0.45f * tolerance).mul(evenDark);
    const cv::Mat step = cv::Mat::ones(13, 13, CV_8U);
    for (int i = 0; i < 6 && cv::countNonZero(glow) > 0; ++i)
        ghost = cv::max(ghost, cv::min(dilated(ghost, step), glow));
    return filteredInRows(dilated(ghost, disc(9)),
        [](const cv::Mat& from, cv::Mat& to) { cv::GaussianBlur(from, to, {}, 1.5); });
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
        const float weight
            = std::max(weightOfPixel(brightest, largest(light), time), frames[i].leastWeight)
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

// Frames are compared with what is known of each place: what the reference tells, and where it is
// black or clipped, the nearest frame that isn't.
static std::vector<cv::Mat> ghostsIn(const std::vector<cv::Mat>& reducedFrames,
    const std::vector<MergeFrame>& frames, int reference, const std::vector<int>& amounts,
    int reduction)
{
    constexpr float tolerances[] = {0.8f, 0.45f, 0.25f}; // stops
    std::vector<cv::Mat> ghosts(frames.size());
    const CalmFrame own = calmFrame(reducedFrames[reference], reduction);
    const Claim ofReference = claimOf(own, frames[reference]);
    const Claim wide = widened(ofReference);
    const auto follow = [&](int direction, int end) {
        Claim known = ofReference, wideKnown = wide;
        for (int i = reference + direction; i != end; i += direction) {
            const CalmFrame calm = calmFrame(reducedFrames[i], reduction);
            Claim claim = claimOf(calm, frames[i]);
            allowForTones(claim, known, calm.values);
            const cv::Mat ghost
                = ghostOf(contradiction(claim, wideKnown), tolerances[std::clamp(amounts[i], 0, 2)],
                    evenDark(own, direction > 0 ? calm : own));
            if (amounts[i] >= 0)
                ghosts[i] = ghost;
            if (i + direction == end)
                break;
            known = completed(known, claim, ghost);
            wideKnown = widened(known);
        }
    };
    tbb::parallel_invoke([&] { follow(-1, -1); }, [&] { follow(1, int(frames.size())); });
    return ghosts;
}

Trust trustIn(const std::vector<cv::Mat>& reducedFrames, const std::vector<MergeFrame>& frames,
    int reference, const std::vector<int>& amounts, int reduction)
{
    Trust trust{reduction, std::vector<cv::Mat>(frames.size()), {}, {}};
    const bool removesGhosts
        = std::any_of(amounts.begin(), amounts.end(), [](int amount) { return amount >= 0; });
    if (removesGhosts)
        trust.ofFrames = ghostsIn(reducedFrames, frames, reference, amounts, reduction);
    tbb::parallel_for(0, int(frames.size()), [&](int i) {
        const cv::Mat& values = reducedFrames[i];
        if (!trust.ofFrames[i].empty())
            trust.ofFrames[i] = 1 - trust.ofFrames[i];
        if (isFullyCovered(values))
            return;
        if (trust.ofFrames[i].empty())
            trust.ofFrames[i] = cv::Mat(values.size(), CV_32FC1, cv::Scalar(1));
        removeUncovered(values, trust.ofFrames[i]);
    });
    if (std::any_of(trust.ofFrames.begin(), trust.ofFrames.end(),
            [](const cv::Mat& map) { return !map.empty(); }))
        trust.beyondReference = beyondReference(reducedFrames, frames, reference, trust.ofFrames);
    if (removesGhosts)
        trust.dusk = duskPlacesIn(reducedFrames, frames, reference, trust.ofFrames);
    return trust;
}
