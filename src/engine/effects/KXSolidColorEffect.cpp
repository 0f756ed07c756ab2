#include "effects/Effect.h"
#include "effects/neutral.h"

VECTORIZED static void applySolidColor(const EffectValues& values, const Place&, Tile& tile)
{
    const Color sRGB{float(values["R"]), float(values["G"]), float(values["B"])};
    const Color color = encoded(workingFromSRGB * decoded(sRGB));
    const float opacity = values["A"];
    forEachPixel(tile, [=](Color value) { return mix(value, color, opacity); });
}

static ParameterKind share(const char* identifier, const char* name)
{
    ParameterKind parameter = range(identifier, 0, 1, 0);
    parameter.name = name;
    parameter.visibleMax = 100;
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLSolidColorEffect",
    .parameters
    = {share("R", "Red"), share("G", "Green"), share("B", "Blue"), share("A", "Opacity")},
    .isNeutral = whileZero({"A"}),
    .apply = applySolidColor,
});
