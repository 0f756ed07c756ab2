#include "effects/Effect.h"
#include "light/whiteBalance.h"

// Camera files have a temperature in kelvin, others a place on the slider from -100 to 100.
static WhitePoint whitePoint(double temperature, double tint, const PictureInfo& picture)
{
    return {picture.isRaw ? temperature : kelvinOfSlider(temperature, false),
        percentsTint(tint, false)};
}

static Matrix balanceBy(const EffectValues& values, const PictureInfo& picture)
{
    const WhitePoint wanted = whitePoint(values["Temperature"], values["Tint"], picture);
    const WhitePoint present
        = whitePoint(values.defaultOf("Temperature"), values.defaultOf("Tint"), picture);
    return balanceOf(wanted) * balanceOf(present).inverted();
}

static Color balanced(Color light, const Matrix& balance)
{
    return eachChannel(balance * light, [](float x) { return std::max(x, 0.f); });
}

VECTORIZED static void balanceLightOfDisplay(const Matrix& balance, Tile& tile)
{
    forEachPixel(tile, [=](Color shown) {
        const Color light = eachChannel(shown, [](float x) { return shoulderInverted(x); });
        return eachChannel(balanced(light, balance), [](float x) { return shoulder(x); });
    });
}

// Nobody knows the color of what is burnt out: it stays white, and as bright as what is around it.
VECTORIZED static void balanceSceneLight(const Matrix& balance, float burntOutLight, Tile& tile)
{
    const float perBurntOut = burntOutLight > 0 ? 1 / burntOutLight : 0;
    forEachPixel(tile, [=](Color light) {
        const float burntOut = smoothstep(0.35f, 0.98f, smallest(light) * perBurntOut);
        const Color tinted = balanced(light, balance);
        const Color white = light * (largest(tinted) / std::max(largest(light), 1e-6f));
        return mix(tinted, white, burntOut);
    });
}

static TileWork prepareForDisplay(const EffectValues& values, const EffectInput& input)
{
    return [balance = balanceBy(values, input.picture)](
               const Place&, Tile& tile) { balanceLightOfDisplay(balance, tile); };
}

static TileWork prepareForScene(const EffectValues& values, const EffectInput& input)
{
    return [balance = balanceBy(values, input.picture), burntOut = input.picture.burntOutLight](
               const Place&, Tile& tile) { balanceSceneLight(balance, burntOut, tile); };
}

static EffectKind whiteBalance(const char* identifier)
{
    ParameterKind temperature = balance("Temperature"), tint = balance("Tint");
    temperature.trackColors = temperatureTrack();
    temperature.defaultTrackColor = 3;
    tint.trackColors = tintTrack();
    tint.defaultTrackColor = 1;
    return {
        .identifier = identifier,
        .idForPreset = "VQRLWhiteBalanceEffect",
        .parameters = {temperature, tint},
        .presets = {{"As Shot"}, {"separator"}, {"Daylight", {-13.02, 0}}, {"Cloudy", {0, 0}},
            {"Shade", {11, 0}}, {"Tungsten", {-67.3, 0}}, {"Fluorescent", {-50.88, 14}},
            {"Flash", {-20.56, 0}}},
    };
}

static bool registerBoth()
{
    EffectKind filter = whiteBalance("VQRLWhiteBalanceEffect");
    filter.prepare = prepareForDisplay;
    filter.colors = TileColors::Light;
    EffectKind development = whiteBalance("VQRLRawWhiteBalanceEffect");
    development.prepareForScene = prepareForScene;
    return registerEffect(filter) && registerEffect(development);
}
static const bool registered = registerBoth();
