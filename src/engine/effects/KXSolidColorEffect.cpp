#include "effects/Effect.h"
#include "effects/neutral.h"

VECTORIZED static void applySolidColor(const EffectValues& values, const Place&, Tile& tile)
{
    const Color sRGB{float(values["R"]), float(values["G"]), float(values["B"])};
    const Color color = encoded(workingFromSRGB * decoded(sRGB));
    const float opacity = values["A"];
    forEachPixel(tile, [=](Color value) { return mix(value, color, opacity); });
}

static ParameterKind share(const char* identifier)
{
    ParameterKind parameter = range(identifier, 0, 1, 0);
    parameter.visibleMax = 100;
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLSolidColorEffect",
    .parameters = {share("R"), share("G"), share("B"), share("A")},
    .isNeutral = whileZero({"A"}),
    .apply = applySolidColor,
});
