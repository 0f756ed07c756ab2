#include "effects/SceneRendering.h"
#include "light/LocalTone.h"
#include "light/forRows.h"

#include <algorithm>

// Deep shadows open as far as they may before the whole gets much brighter.
static float openedShadows(const cv::Mat& stops)
{
    const LocalTone opened = LocalTone::highlightsAndShadows(0, 1);
    double gained = 0;
    int count = 0;
    for (size_t i = 0; i < stops.total(); i += 7, ++count)
        gained += opened.curve(stops.ptr<float>()[i]) - stops.ptr<float>()[i];
    return std::min(0.35, 0.2 * count / std::max(gained, 1e-3));
}

static TileWork toneOfDisplay(const Tile& map)
{
    const cv::Mat stops = stopsOf(map);
    LocalTone tone = LocalTone::highlightsAndShadows(0, openedShadows(stops));
    tone.detail = [](float) { return 1.15f; };
    return [gain = GuidedGain(stops, tone.gainOf(stops))](
               const Place& place, Tile& tile) { gain.applyToDisplayValues(place, tile); };
}

TileWork toneOfPhotograph(const EffectInput& input)
{
    if (!input.picture.isSceneLight)
        return toneOfDisplay(input.map);

    const TileWork rendering = plainRendering(input.picture);
    Tile map = input.map.clone();
    forPartsOf(map, [&](Tile& part) { rendering(input.mapPlace, part); });
    return [rendering, tone = toneOfDisplay(map)](const Place& place, Tile& tile) {
        rendering(place, tile);
        tone(place, tile);
    };
}
