#include "effects/Effect.h"
#include "effects/Luma.h"
#include "light/LocalTone.h"
#include "light/Wavelets.h"

static constexpr int microLevels = 3;

// Strong edges stay as they are, and what is as weak as noise doesn't grow.
VECTORIZED static void changeDetail(cv::Mat& details, float amount)
{
    constexpr float noise = 0.002f, strong = 0.05f;
    for (int y = 0; y < details.rows; ++y) {
        float* __restrict detail = details.ptr<float>(y);
        for (int x = 0; x < details.cols; ++x) {
            const float square = detail[x] * detail[x];
            const float isWeak = 1 / (1 + square / (strong * strong));
            const float isSeen = square / (square + noise * noise);
            detail[x] *= 1 + amount * isWeak * (amount > 0 ? 1.2f * isSeen : 0.9f);
        }
    }
}

static void changeMicroStructure(Tile& tile, float amount, double scale)
{
    constexpr float weights[microLevels] = {0.6f, 1, 0.7f};
    convert(tile, TileColors::Light, TileColors::Encoded);
    cv::Mat luma = lumaOf(tile);
    changeDetails({&luma, 1}, tile.origin, scale, microLevels,
        [&](const WaveletLevel& level, std::span<cv::Mat> details, auto) {
            changeDetail(details[0], amount * weights[level.number]);
        });
    setLuma(tile, luma);
    convert(tile, TileColors::Encoded, TileColors::Light);
}

static TileWork prepareDetails(const EffectValues& values, const EffectInput& input)
{
    const float structure = values["Structure"] / 100, micro = values["MicroStructure"] / 100;
    std::optional<GuidedGain> gain;
    if (structure != 0)
        gain = LocalTone::structure(structure).gainFor(input.map);
    return [gain, micro](const Place& place, Tile& tile) {
        if (gain)
            gain->applyToLight(place, tile);
        if (micro != 0)
            changeMicroStructure(tile, micro, place.scale);
    };
}

static int reachOfDetails(const EffectValues& values, const Place& place)
{
    return values["MicroStructure"] == 0 ? 0 : reachOfWavelets(microLevels, place.scale);
}

static const bool registered = registerEffect({
    .identifier = "VQRLDetailsEffect",
    .parameters = {balance("Structure"), balance("MicroStructure")},
    .colors = TileColors::Light,
    .reach = reachOfDetails,
    .prepare = prepareDetails,
    .readsMap = true,
});
