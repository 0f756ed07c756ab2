#include "effects/LensWarp.h"

#include "crop/upright.h"
#include "effects/LensProfile.h"
#include "effects/RadialCurve.h"

#include <QTransform>

// First the picture as a whole is turned and stretched, then each place moves along its radius from
// the center: lenses don't do anything else.
class LensWarp : public Warp {
public:
    QPointF center; // of the picture
    double unit = 1; // pixels in half of its diagonal
    QTransform toSource; // places on both sides count from the center, in units
    std::array<RadialCurve, 3> curves;
    double widestFringe = 0;
    QTransform frame; // as toFrame() answers

    double colorShift() const override { return widestFringe; }
    QTransform toFrame() const override { return frame; }
    void places(
        int channel, QPointF start, QPointF step, int count, float* x, float* y) const override;
};

struct PlaceRow {
    float x, y, w, dx, dy, dw; // at its first pixel, and from one to the next
    float centerX, centerY, unit;
};

VECTORIZED static void movePlaces(
    PlaceRow row, const RadialCurve& curve, int count, float* __restrict x, float* __restrict y)
{
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        const float scale = 1 / std::max(row.w + float(i) * row.dw, 1e-3f); // up to the horizon
        const float u = (row.x + float(i) * row.dx) * scale;
        const float v = (row.y + float(i) * row.dy) * scale;
        const float factor = row.unit * curve.at(std::sqrt(u * u + v * v));
        x[i] = row.centerX + u * factor;
        y[i] = row.centerY + v * factor;
    }
}

void LensWarp::places(int channel, QPointF start, QPointF step, int count, float* x, float* y) const
{
    const QTransform& t = toSource;
    const QPointF from = (start - center) / unit, along = step / unit;
    movePlaces({float(t.m11() * from.x() + t.m21() * from.y() + t.m31()),
                   float(t.m12() * from.x() + t.m22() * from.y() + t.m32()),
                   float(t.m13() * from.x() + t.m23() * from.y() + t.m33()),
                   float(t.m11() * along.x() + t.m21() * along.y()),
                   float(t.m12() * along.x() + t.m22() * along.y()),
                   float(t.m13() * along.x() + t.m23() * along.y()), float(center.x()),
                   float(center.y()), float(unit)},
        curves[channel], count, x, y);
}

// The far side of a house is small in the photograph: the part of it that becomes the whole picture
// is narrow there. Negative values straighten what was taken from below or from the left.
static QTransform keystone(double vertical, double horizontal, QSizeF half, bool verticalFirst)
{
    const QPolygonF whole = {{-half.width(), -half.height()}, {half.width(), -half.height()},
        {half.width(), half.height()}, {-half.width(), half.height()}};
    const auto narrowed = [&](double value, bool isVertical) {
        const double farSide = 1 - 0.4 * std::abs(value);
        QPolygonF part = whole;
        for (QPointF& corner : part) {
            const double position = isVertical ? corner.y() : corner.x();
            if ((position < 0) == (value < 0))
                (isVertical ? corner.rx() : corner.ry()) *= farSide;
        }
        QTransform transform;
        QTransform::quadToQuad(whole, part, transform);
        return transform;
    };
    const QTransform across = narrowed(horizontal, false), upwards = narrowed(vertical, true);
    return verticalFirst ? upwards * across : across * upwards;
}

// From places in the upright result to those in the upright picture, in halves of the diagonal.
static QTransform uprightTransform(const EffectValues& values, QSizeF half, bool verticalFirst)
{
    const auto share = [&](const char* name) { return values[name] / 100; };
    const double aspect = std::exp2(0.5 * share("Aspect"));
    const QPointF offset(share("OffsetX") * half.width(), -share("OffsetY") * half.height());

    QTransform stretched; // never smaller than before, so that nothing is left empty
    stretched.scale(1 / (share("Scale") * std::max(aspect, 1.0)),
        1 / (share("Scale") * std::max(1 / aspect, 1.0)));
    return QTransform::fromTranslate(-offset.x(), -offset.y()) * stretched
        * QTransform().rotate(values["Rotate"])
        * keystone(share("Vertical"), share("Horizontal"), half, verticalFirst);
}

// By how much a corrected picture is enlarged or reduced so that it just fills the frame: none of
// its border, between these radii, comes from outside.
static double scaleToFill(const std::function<double(double)>& distorted, double nearest)
{
    double scale = 1;
    for (int i = 0; i < 8; ++i) {
        double most = 0;
        for (int step = 0; step <= 20; ++step) {
            const double radius = nearest + (1 - nearest) * step / 20;
            most = std::max(most, distorted(scale * radius) / radius);
        }
        scale /= most;
    }
    return scale;
}

// The identity where the turned and stretched picture still fills all of its frame.
static QTransform frameOf(const LensWarp& warp)
{
    constexpr double unnoticed = 0.01; // pixels
    const QTransform toUnits = QTransform::fromTranslate(-warp.center.x(), -warp.center.y())
        * QTransform::fromScale(1 / warp.unit, 1 / warp.unit);
    const QTransform toFrame = toUnits * warp.toSource * toUnits.inverted();
    const QRectF whole(QPointF(), 2 * warp.center);
    const QRectF frame = whole.adjusted(-unnoticed, -unnoticed, unnoticed, unnoticed);
    const auto isFilled = [&](QPointF corner) {
        const bool isBeforeHorizon
            = toFrame.m13() * corner.x() + toFrame.m23() * corner.y() + toFrame.m33() > 0;
        return isBeforeHorizon && frame.contains(toFrame.map(corner));
    };
    return std::ranges::all_of(QPolygonF(whole), isFilled) ? QTransform() : toFrame;
}

static bool isLying(int orientation) { return orientation > 4; }

QMap<QString, double> turnedLens(const EffectValues& values, int before, int after)
{
    const QTransform turn = uprightFromStored(before).inverted() * uprightFromStored(after);
    const QPointF farSide = turn.map(QPointF(values["Horizontal"], values["Vertical"]));
    const QPointF offset = turn.map(QPointF(values["OffsetX"], -values["OffsetY"]));
    const bool isMirrored = turn.determinant() < 0, isQuarter = isLying(before) != isLying(after);
    return {{"Horizontal", farSide.x()}, {"Vertical", farSide.y()}, {"OffsetX", offset.x()},
        {"OffsetY", 0 - offset.y()},
        {"Rotate", isMirrored ? 0 - values["Rotate"] : values["Rotate"]},
        {"Aspect", isQuarter ? 0 - values["Aspect"] : values["Aspect"]}};
}

std::shared_ptr<const Warp> lensWarp(
    const EffectValues& values, const PictureInfo& info, int orientation)
{
    const bool isAutomatic = values["AutoLensCorrectionOn"] > 0;
    const bool removesFringes = values["ChromaticAberrationOn"] > 0 && !info.isWithoutFringes;
    const auto profile = isAutomatic || removesFringes ? LensProfile::of(info) : nullptr;
    const bool knowsFringes = profile && profile->knowsFringes();
    const double bend = 0.25 * values["Distortion"] / 100;

    const auto warp = std::make_shared<LensWarp>();
    warp->center = QPointF(info.size.width() / 2.0, info.size.height() / 2.0);
    warp->unit = std::hypot(warp->center.x(), warp->center.y());
    const bool hasFringes
        = removesFringes && (knowsFringes || info.redScale != 1 || info.blueScale != 1);

    const QTransform upright = uprightFromStored(orientation);
    const QPointF corner = upright.map(warp->center / warp->unit);
    const QSizeF half(std::abs(corner.x()), std::abs(corner.y()));
    // In one order for the photograph's own sides, else it would change when it is turned.
    const bool verticalFirst = isLying(orientation) != isLying(info.orientation);
    warp->toSource = upright * uprightTransform(values, half, verticalFirst) * upright.inverted();

    warp->frame = frameOf(*warp);

    const auto distorted = [&](double radius) {
        const double bent = radius * (1 - bend * radius * radius);
        return profile && isAutomatic ? profile->distorted(bent) : bent;
    };
    // Without a profile the colors are moved as measured in the picture itself.
    const double scales[] = {info.redScale, 1, info.blueScale};
    const auto fringed = [&](int channel, double radius) {
        return knowsFringes ? profile->fringed(channel, radius) : scales[channel] * radius;
    };
    const bool isBent = bend != 0 || (profile && isAutomatic);
    const double fill = isBent ? scaleToFill(distorted, std::min(half.width(), half.height())) : 1;
    if (!isBent && !hasFringes && warp->toSource.isIdentity())
        return nullptr;
    for (int channel = 0; channel < 3; ++channel)
        warp->curves[channel] = RadialCurve::fitted([&](double radius) {
            const double taken = distorted(fill * radius);
            const double seen = hasFringes ? fringed(channel, taken) : taken;
            warp->widestFringe
                = std::max(warp->widestFringe, 2 * std::abs(seen - taken) * warp->unit);
            return seen / radius;
        });
    return warp;
}
