#include "merging/Response.h"

#include "light/Distribution.h"
#include "merging/toneTable.h"

#include <tbb/parallel_for.h>
#include <tbb/parallel_invoke.h>

#include <numeric>

namespace {

// What two frames made of the same light.
struct Pair {
    float darker, brighter; // values
};
using Pairs = std::vector<Pair>;

}

static constexpr float code(int of255) { return of255 / 255.f; }

// Some thousand places where both frames are well exposed. All of them if there are few, such as
// the lamps of a night.
static Pairs pairsOf(const cv::Mat& darker, const cv::Mat& brighter, int channel, float low,
    float high, float highOfBrighter = 0)
{
    highOfBrighter = std::max(high, highOfBrighter);
    Pairs pairs;
    for (size_t step = std::max<size_t>(darker.total() / 20000, 1) | 1;; step = 1) {
        for (size_t i = 0; i < darker.total(); i += step) {
            const Pair pair{
                darker.ptr<float>()[3 * i + channel], brighter.ptr<float>()[3 * i + channel]};
            if (std::min(pair.darker, pair.brighter) >= low && pair.darker <= high
                && pair.brighter <= highOfBrighter)
                pairs.push_back(pair);
        }
        if (pairs.size() >= 100 || step == 1)
            return pairs;
        pairs.clear();
    }
}

static float stopsBetween(const LightCurve& darker, const LightCurve& brighter, Pair pair)
{
    return std::log2(
        std::max(brighter(pair.brighter), 1e-7f) / std::max(darker(pair.darker), 1e-7f));
}

static std::optional<double> stopsAt(
    double quantile, const Pairs& pairs, const LightCurve& darker, const LightCurve& brighter)
{
    if (pairs.size() < 50)
        return {};
    std::vector<float> stops;
    for (const Pair& pair : pairs)
        stops.push_back(stopsBetween(darker, brighter, pair));
    return Distribution(stops).quantile(quantile);
}

// ---- the contrast that a camera adds to its pictures

static constexpr float middle = 0.45f;

// Takes an S-curve of this steepness away from a display value.
static float withoutContrast(float value, float steepness)
{
    if (steepness < 0.02f)
        return value;
    const auto curve = [=](float x) { return 1 / (1 + std::exp(steepness * (middle - x))); };
    const float place = mix(curve(0), curve(1), value);
    return clamped(middle - std::log(1 / place - 1) / steepness);
}

static LightCurve withoutContrast(const LightCurve& profile, float steepness)
{
    return LightCurve::fromFunction([&](float value) {
        return exactlyDecoded(withoutContrast(exactlyEncoded(profile(value)), steepness));
    });
}

static std::optional<double> errorOf(
    const LightCurve& curve, const std::vector<Pairs>& neighbors, const std::vector<double>& stops)
{
    double sum = 0;
    size_t count = 0;
    for (size_t i = 0; i < neighbors.size(); ++i) {
        if (neighbors[i].size() < 100)
            continue;
        for (const Pair& pair : neighbors[i])
            sum += std::min(
                std::abs(stopsBetween(curve, curve, pair) - (stops[i + 1] - stops[i])), 0.5);
        count += neighbors[i].size();
    }
    return count ? std::optional(sum / count) : std::nullopt;
}

// The steepness under which neighboring frames tell the same of the scene.
static LightCurve fittingCurve(
    const std::vector<cv::Mat>& frames, const LightCurve& told, const std::vector<double>& stops)
{
    std::vector<Pairs> neighbors(frames.size() - 1);
    tbb::parallel_for(size_t(0), neighbors.size(), [&](size_t i) {
        neighbors[i] = pairsOf(frames[i], frames[i + 1], 1, code(12), code(240));
    });
    std::array<std::optional<double>, 51> errors; // for each tenth of steepness
    const auto curveAt = [&](size_t tenths) { return withoutContrast(told, tenths / 10.f); };
    tbb::parallel_for(size_t(0), errors.size(),
        [&](size_t i) { errors[i] = errorOf(curveAt(i), neighbors, stops); });

    size_t best = 0;
    for (size_t i = 1; i < errors.size(); ++i)
        // Simple cameras are common: a little more contrast must be worth it.
        if (errors[i] && *errors[i] < *errors[best] - 1e-4)
            best = i;
    return errors[best] ? curveAt(best) : told;
}

// ---- frames that were edited, or made from one

// How a frame differs from a settled neighbor, in stops by brightness.
struct Differences {
    std::array<float, 32> stops{};
    float usual = 0; // without its sign

    // Noise makes single pixels differ, an edited picture whole tones.
    bool isEdited() const { return usual > 0.35f; }
};

static Differences differences(const cv::Mat& frame, const LightCurve& curve,
    const cv::Mat& neighbor, const LightCurve& settled, double stopsOfNeighbor)
{
    // The brighter frame tells what the darker one holds beyond noise.
    const bool isDarker = stopsOfNeighbor > 0;
    const float leastLight = 0.004f * float(std::exp2(std::abs(stopsOfNeighbor)));
    Differences result;
    std::array<std::vector<float>, 32> found;
    for (int channel = 0; channel < 3; ++channel)
        for (const Pair& pair : pairsOf(frame, neighbor, channel, code(6), code(246)))
            if ((isDarker ? settled(pair.brighter) : curve(pair.darker)) > leastLight)
                found[partOfTone(result.stops, pair.darker)].push_back(
                    stopsBetween(curve, settled, pair) - float(stopsOfNeighbor));

    std::vector<int> known;
    float sum = 0;
    size_t count = 0;
    for (int i = 0; i < 32; ++i)
        if (found[i].size() > 20) {
            result.stops[i] = clamped(float(Distribution(found[i]).quantile(0.5)), -2, 2);
            known.push_back(i);
            sum += std::abs(result.stops[i]) * found[i].size();
            count += found[i].size();
        }
    result.usual = count > 3000 ? sum / count : 0; // a few may be anything
    for (int i = 0; i < 32 && !known.empty(); ++i) // the others take that of the nearest
        result.stops[i] = result.stops[*std::min_element(known.begin(), known.end(),
            [=](int a, int b) { return std::abs(a - i) < std::abs(b - i); })];
    for (int round = 0; round < 2; ++round) {
        const std::array<float, 32> before = result.stops;
        for (int i = 1; i < 31; ++i)
            result.stops[i] = (before[i - 1] + 2 * before[i] + before[i + 1]) / 4;
    }
    return result;
}

static LightCurve corrected(const LightCurve& curve, const std::array<float, 32>& stops)
{
    float last = 0;
    return LightCurve::fromFunction([&](float value) {
        const float light = curve(value) * std::exp2(readTone(stops, value));
        last = std::max(light, last * 1.0001f); // more light never gave a smaller value
        return last;
    });
}

static void matchToNeighbors(const std::vector<cv::Mat>& frames, int reference, Response& response)
{
    const auto match = [&](int frame, int neighbor) {
        const Differences found
            = differences(frames[frame], response.curves[frame], frames[neighbor],
                response.curves[neighbor], response.stops[neighbor] - response.stops[frame]);
        if (found.isEdited())
            response.curves[frame] = corrected(response.curves[frame], found.stops);
    };
    tbb::parallel_invoke(
        [&] {
            for (int i = reference - 1; i >= 0; --i)
                match(i, i + 1);
        },
        [&] {
            for (int i = reference + 1; i < int(frames.size()); ++i)
                match(i, i - 1);
        });
}

// ---- all of it

// How much more light a frame got than the one before it, as the pixels tell.
struct Step {
    double stops = 0;
    bool isLeast = false; // nearly all is clipped: it was so much light at least
};

static std::optional<Step> measuredStep(const cv::Mat& darker, const cv::Mat& brighter,
    const LightCurve& darkerCurve, const LightCurve& brighterCurve)
{
    const Pairs good = pairsOf(darker, brighter, 1, code(24), code(225));
    if (const auto stops = stopsAt(0.5, good, darkerCurve, brighterCurve))
        return Step{*stops};
    const Pairs all = pairsOf(darker, brighter, 1, code(24), code(225), 1);
    if (const auto stops = stopsAt(0.95, all, darkerCurve, brighterCurve))
        return Step{*stops, true};
    return {};
}

// What the pixels tell where nothing is known, else as far as it is likely.
template <class F>
static std::vector<double> measuredStops(const std::vector<cv::Mat>& frames,
    const std::vector<LightCurve>& curves, const KnownResponse& known, F likelyStep)
{
    std::vector<double> stops(frames.size());
    tbb::parallel_for(size_t(1), frames.size(), [&](size_t i) {
        const auto measured = measuredStep(frames[i - 1], frames[i], curves[i - 1], curves[i]);
        stops[i] = known.stops.empty() ? measured.value_or(Step()).stops
            : measured                 ? likelyStep(known.stops[i] - known.stops[i - 1], *measured)
                                       : known.stops[i] - known.stops[i - 1];
    });
    std::partial_sum(stops.begin(), stops.end(), stops.begin());
    const double ofReference = stops[known.reference];
    for (double& frame : stops)
        frame -= ofReference;
    return stops;
}

// A shutter is not exact.
static double correctedStep(double told, Step measured)
{
    return std::clamp(measured.stops, told - 0.4, told + 0.4);
}

// Developed pictures may tell an exposure that they no longer have.
static double believedStep(double told, Step measured)
{
    const bool isBelieved = std::abs(measured.stops - told) < 0.3 + 0.4 * std::abs(told);
    return isBelieved || (measured.isLeast && told > measured.stops) ? told : measured.stops;
}

Response responseOf(const std::vector<cv::Mat>& frames, const KnownResponse& known)
{
    Response response{known.curves, known.stops};
    if (known.isExact) {
        response.stops = measuredStops(frames, known.curves, known, correctedStep);
        return response;
    }
    // Most cameras add about this much.
    response.curves.assign(frames.size(), withoutContrast(known.curves.front(), 1.5f));
    response.stops = measuredStops(frames, response.curves, known, believedStep);
    if (known.stops.empty())
        return response;
    const bool areBelieved = std::equal(known.stops.begin(), known.stops.end(),
        response.stops.begin(), [](double a, double b) { return std::abs(a - b) < 1e-6; });
    if (areBelieved) // else they tell nothing of the curve
        response.curves.assign(
            frames.size(), fittingCurve(frames, known.curves.front(), known.stops));
    matchToNeighbors(frames, known.reference, response);
    return response;
}
