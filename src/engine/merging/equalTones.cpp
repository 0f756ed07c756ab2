#include "merging/equalTones.h"

static constexpr float fullest = 0.96f; // clipped pixels become flat

ToneCounts tonesOf(const cv::Mat& reducedFrame)
{
    ToneCounts counts{};
    for (size_t i = 0; i < 3 * reducedFrame.total(); i += 29) {
        // In this order it is a number even where the file holds none.
        const float value = std::min(1.f, std::max(0.f, reducedFrame.ptr<float>()[i]));
        ++counts[size_t(value * LightCurve::steps + 0.5f)];
    }
    return counts;
}

// Both show nearly the same scene, so that equal shares of them are equally bright.
static LightCurve toBrighter(const ToneCounts& darker, const ToneCounts& brighter)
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

EqualTones equalTones(const ToneCounts& darker, const ToneCounts& brighter)
{
    return {toBrighter(darker, brighter),
        LightCurve::fromFunction([](float value) { return std::min(value, fullest); })};
}
