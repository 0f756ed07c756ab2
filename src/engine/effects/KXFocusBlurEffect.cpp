#include "effects/Effect.h"
#include "effects/neutral.h"
#include "effects/wideMaps.h"
#include "light/TileColors.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

#include <array>

// Everything but an oval gets out of focus. Towards its outer edge the picture goes over into a
// slightly blurred one, then a more and a most blurred one. All are linear light, so that lamps
// grow into discs.

constexpr double blurSteps[] = {0.25, 0.5, 1}; // of the full radius
constexpr double leastOnMap
    = 2. / 1024; // of the longer side; the map shows smaller ones too roughly
constexpr double leastVisible = 0.3; // pixels

static double radiusOfStep(const EffectValues& values, int step) // in longer sides
{
    return blurSteps[step] * 0.015 * values["Amount"] / 100;
}

static int reachOfFocusBlur(const EffectValues& values, const Place& place)
{
    double reach = 0;
    for (int step = 0; step < 3; ++step)
        if (const double radius = radiusOfStep(values, step); radius < leastOnMap)
            reach = std::max(reach, radius * place.longerSide() + 1);
    return int(reach);
}

static cv::Mat disc(double radius)
{
    const int reach = int(radius + 0.5);
    cv::Mat disc(2 * reach + 1, 2 * reach + 1, CV_32FC1);
    for (int y = -reach; y <= reach; ++y)
        for (int x = -reach; x <= reach; ++x)
            disc.at<float>(y + reach, x + reach) = clamped(radius + 0.5 - std::hypot(x, y));
    return disc / cv::sum(disc)[0];
}

static Tile blurred(const Tile& light, double radius) // pixels
{
    const cv::Mat kernel = disc(radius);
    Tile soft;
    soft.origin = light.origin;
    for (int channel = 0; channel < 3; ++channel)
        cv::filter2D(light.planes[channel], soft.planes[channel], -1, kernel, {-1, -1}, 0,
            cv::BORDER_REFLECT_101);
    return soft;
}

// How far each pixel has gone from the sharp picture to the last step: 0 to 3.
VECTORIZED static cv::Mat progress(const EffectValues& values, const Place& seen, QRect part)
{
    const double width = seen.croppedSize.width(), height = seen.croppedSize.height();
    const double unit = std::min(width, height), aspect = values["AspectRatio"];
    const double inner = values["InnerRadius"],
                 outer = std::max(values["OuterRadius"], inner + 0.001);
    const double tilt = values["Tilt"]; // counter-clockwise
    // From pixels of the picture to a circle around the origin.
    const QTransform toCircle = seen.toCropped
        * QTransform::fromTranslate(
            -values["RelativeOriginX"] * width, -(1 - values["RelativeOriginY"]) * height)
        * QTransform(std::cos(tilt), std::sin(tilt), -std::sin(tilt), std::cos(tilt), 0, 0)
        * QTransform::fromScale(1 / unit, 1 / (unit * aspect));
    const float stepX = toCircle.m11(), stepY = toCircle.m12();
    const float slope = 3 / (outer - inner) * (values["Inverted"] > 0 ? -1 : 1);
    const float start = values["Inverted"] > 0 ? 3 - slope * inner : -slope * inner;
    cv::Mat progress(part.height(), part.width(), CV_32FC1);
    for (int y = 0; y < part.height(); ++y) {
        const QPointF first = toCircle.map(QPointF(part.x() + 0.5, part.y() + y + 0.5));
        const float firstX = first.x(), firstY = first.y();
        float* __restrict to = progress.ptr<float>(y);
        for (int x = 0; x < part.width(); ++x) {
            const float across = firstX + stepX * x, up = firstY + stepY * x;
            to[x] = clamped(start + slope * std::sqrt(across * across + up * up), 0, 3);
        }
    }
    return progress;
}

VECTORIZED static void goOver(Tile& tile, const Tile& softer, const cv::Mat& progress, int step)
{
    for (int channel = 0; channel < 3; ++channel)
        for (int y = 0; y < tile.height(); ++y) {
            float* __restrict to = tile.row(channel, y);
            const float *soft = softer.row(channel, y), *gone = progress.ptr<float>(y);
            for (int x = 0; x < tile.width(); ++x)
                to[x] = mix(to[x], soft[x], clamped(gone[x] - step));
        }
}

static TileWork prepareFocusBlur(const EffectValues& values, const EffectInput& input)
{
    Tile light = input.map.clone();
    convert(light, TileColors::Encoded, TileColors::Light);
    std::array<Tile, 3> maps;
    tbb::parallel_for(0, 3, [&](int step) {
        const double radius = radiusOfStep(values, step);
        if (radius >= leastOnMap)
            maps[step] = blurred(light, radius * std::max(light.width(), light.height()));
    });
    return [values, maps](const Place& place, Tile& tile) {
        const cv::Mat gone = progress(values, place.seen(), tile.rect());
        double least = 0, most = 0;
        cv::minMaxLoc(gone, &least, &most);
        if (most == 0)
            return;

        convert(tile, TileColors::Encoded, TileColors::Light);
        const Tile sharp = tile.clone();
        for (int step = std::max(0, int(least) - 1); step < most; ++step) {
            const double radius = radiusOfStep(values, step) * place.longerSide();
            if (!maps[step].planes[0].empty())
                goOver(tile, enlarged(maps[step], place, tile.rect()), gone, step);
            else if (radius >= leastVisible)
                goOver(tile, blurred(sharp, radius), gone, step);
        }
        convert(tile, TileColors::Light, TileColors::Encoded);
    };
}

static QMap<QString, double> keepOval(
    const EffectValues& values, const Place& before, const Place& after)
{
    const Place from = before.seen(), to = after.seen();
    const QSizeF old = from.croppedSize, size = to.croppedSize;
    const QTransform move = from.toCroppedOf(to);
    const double tilt = values["Tilt"];
    const QPointF origin(
        values["RelativeOriginX"] * old.width(), (1 - values["RelativeOriginY"]) * old.height());
    const QPointF center = move.map(origin),
                  axis = move.map(origin + QPointF(std::cos(tilt), -std::sin(tilt))) - center;
    const double units
        = std::min(old.width(), old.height()) / std::min(size.width(), size.height());
    return {{"Tilt", std::atan2(-axis.y(), axis.x())},
        {"InnerRadius", values["InnerRadius"] * units},
        {"OuterRadius", values["OuterRadius"] * units},
        {"RelativeOriginX", center.x() / size.width()},
        {"RelativeOriginY", 1 - center.y() / size.height()}};
}

static ParameterKind inverted()
{
    ParameterKind parameter = toggle("Inverted", 0);
    parameter.hasRow = false;
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLFocusBlurEffect",
    // A crop may leave the oval far outside.
    .parameters = {slider("Amount"), place("Tilt", -3.15, 3.15, 0),
        place("InnerRadius", 0, 100, 0.2), place("OuterRadius", 0, 100, 0.35),
        place("AspectRatio", 0.05, 20, 1), place("RelativeOriginX", -100, 100, 0.5),
        place("RelativeOriginY", -100, 100, 0.5), inverted()},
    .isNeutral = whileZero({"Amount"}),
    .reach = reachOfFocusBlur,
    .prepare = prepareFocusBlur,
    .readsMap = true,
    .keepPlace = keepOval,
});
