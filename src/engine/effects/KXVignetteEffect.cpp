#include "effects/Effect.h"
#include "effects/neutral.h"
#include "light/tone.h"

namespace {

// Distances count in half axes of an oval that lies about the middle of the picture.
struct Oval {
    float centerX = 0, centerY = 0, halfWidth = 0, halfHeight = 0;

    float distance(float x, float y) const
    {
        const float across = (x - centerX) / halfWidth, down = (y - centerY) / halfHeight;
        return std::sqrt(across * across + down * down);
    }
};

}

static Oval ovalFrom(const EffectValues& values, QSizeF picture)
{
    const float x = picture.width() / 2, y = picture.height() / 2;
    const float circle = std::sqrt((x * x + y * y) / 2);
    const float roundness = (values["Roundness"] + 100) / 200;
    return {float(x + values["Offset X"] / 100 * x), float(y + values["Offset Y"] / 100 * y),
        mix(x, circle, roundness), mix(y, circle, roundness)};
}

VECTORIZED static void applyVignette(const EffectValues& values, const Place& place, Tile& tile)
{
    Place frame = place;
    if (values["CropMode"] >= 10) { // before the crop
        frame.toCropped = {};
        frame.croppedSize = place.pictureSize;
    }
    frame = frame.seen();
    const Oval oval = ovalFrom(values, frame.croppedSize);
    const float edge = 0.35 + 1.1 * values["Vignette Size"] / 100;
    const float feather = 0.05 + 1.1 * values["Feather"] / 100;
    const float outerStops = (values["DarkMode"] >= 10 ? -2 : 2) * values["Amount"] / 100;
    const float innerStops = values["Inner Light"] / 100;
    forEachPlacedPixel(tile, frame, [=](Color light, float x, float y) {
        const float distance = oval.distance(x, y);
        const float outside = smoothstep(edge - feather / 2, edge + feather / 2, distance);
        const float inside = 1 - smoothstep(0, edge, distance);
        return relitLight(light, fastExp2(outerStops * outside + innerStops * inside));
    });
}

static QMap<QString, double> keepCenter(
    const EffectValues& values, const Place& before, const Place& after)
{
    if (after.orientation == before.orientation || after.isTurnOf(before))
        return {}; // it belongs to the frame, also to that of a crop
    const QTransform flip = before.seen().toCroppedOf(after.seen());
    return {{"Offset X", flip.m11() * values["Offset X"]},
        {"Offset Y", flip.m22() * values["Offset Y"]}};
}

static ParameterKind style()
{
    ParameterKind parameter = menu("DarkMode", {"Light", "Dark"}, 10);
    parameter.name = "Style";
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLVignetteEffect",
    .parameters = {style(), slider("Amount"), slider("Vignette Size", 50), balance("Roundness"),
        slider("Feather", 60), slider("Inner Light"),
        menu("CropMode", {"After Crop", "Before Crop"}), place("Offset X", -100, 100, 0),
        place("Offset Y", -100, 100, 0)},
    .isNeutral = whileZero({"Amount", "Inner Light"}),
    .colors = TileColors::Light,
    .apply = applyVignette,
    .keepPlace = keepCenter,
});
