#include "merging/equalTones.h"

#include "pictures/readTile.h"

#include <tbb/parallel_invoke.h>

static constexpr float fullest = 0.96f; // clipped pixels become flat

// How many of the values lie at each step of a curve.
using Counts = std::array<int, LightCurve::steps + 1>;

static Counts countsOf(const cv::Mat& pixels)
{
    const Tile tile = readTile(pixels, {0, 0, pixels.cols, pixels.rows});
    Counts counts{};
    for (const cv::Mat& plane : tile.planes)
        for (int i = 0; i < int(plane.total()); i += 7) {
            // In this order it is a number even where the file holds none.
            const float value = std::min(1.f, std::max(0.f, plane.ptr<float>()[i]));
            ++counts[size_t(value * LightCurve::steps + 0.5f)];
        }
    return counts;
}

// Both show nearly the same scene, so that equal shares of them are equally bright.
static LightCurve toBrighter(const Counts& darker, const Counts& brighter)
{
    LightCurve curve;
    int place = 0;
    double below = 0, belowPlace = brighter[0];
    for (int i = 0; i <= LightCurve::steps; ++i) {
        while (place < LightCurve::steps && belowPlace < below + darker[i] / 2.)
            belowPlace += brighter[++place];
        curve.light[i] = std::min(float(place) / LightCurve::steps, fullest);
        below += darker[i];
    }
    curve.light.back() = curve.light[LightCurve::steps];
    return curve;
}

EqualTones equalTones(const cv::Mat& darker, const cv::Mat& brighter)
{
    Counts ofDarker, ofBrighter;
    tbb::parallel_invoke(
        [&] { ofDarker = countsOf(darker); }, [&] { ofBrighter = countsOf(brighter); });
    return {toBrighter(ofDarker, ofBrighter),
        LightCurve::fromFunction([](float value) { return std::min(value, fullest); })};
}
