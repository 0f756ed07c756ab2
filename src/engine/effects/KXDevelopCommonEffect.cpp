#include "effects/CameraProfile.h"
#include "effects/Effect.h"
#include "effects/tones.h"
#include "light/LocalTone.h"
#include "light/forRows.h"

namespace {

// Steps that follow each other. Those that look at the map see it as the ones before leave it.
class Steps {
public:
    explicit Steps(const EffectInput& input)
        : m_map(input.map)
        , m_place(input.mapPlace)
    {
    }

    void add(TileWork step) { m_steps.push_back(std::move(step)); }
    void add(const LocalTone& tone)
    {
        add([gain = tone.gainFor(currentMap())](
                const Place& place, Tile& tile) { gain.applyToDisplayValues(place, tile); });
    }

    TileWork all() const
    {
        return [steps = m_steps](const Place& place, Tile& tile) {
            for (const TileWork& step : steps)
                step(place, tile);
        };
    }

private:
    const Tile& currentMap()
    {
        if (m_stepsInMap == 0 && !m_steps.empty())
            m_map = m_map.clone();
        for (; m_stepsInMap < m_steps.size(); ++m_stepsInMap)
            forPartsOf(m_map, [this](Tile& part) { m_steps[m_stepsInMap](m_place, part); });
        return m_map;
    }

    Tile m_map;
    const Place m_place;
    std::vector<TileWork> m_steps;
    size_t m_stepsInMap = 0;
};

}

// Where a look at the picture decides the exposure, it is changed behind that.
static bool isExposedInScene(const PictureInfo& picture)
{
    return picture.isSceneLight && !picture.hasAnyExposure();
}

static TileWork prepareDevelopmentOfScene(const EffectValues& values, const EffectInput& input)
{
    const float stops = isExposedInScene(input.picture) ? values["Exposure"] * 0.04 : 0;
    return [profile = cameraProfileWork(values.file("Texture"), input.picture),
               factor = std::exp2(stops)](const Place& place, Tile& tile) {
        profile(place, tile);
        if (factor != 1)
            for (cv::Mat& plane : tile.planes)
                plane *= factor;
    };
}

static TileWork prepareDevelopment(const EffectValues& values, const EffectInput& input)
{
    const float exposure = isExposedInScene(input.picture) ? 0 : values["Exposure"] * 0.04;
    const float contrast = values["Contrast"] / 100, clarity = values["Clarity"] / 100;
    const float highlights = values["Highlights"] / 100, shadows = values["Shadows"] / 100;
    const float whites = values["Whites"] / 100, blacks = values["Blacks"] / 100;

    Steps steps(input);
    if (exposure != 0 || contrast != 0)
        steps.add([=](const Place&, Tile& tile) {
            changeExposure(tile, exposure);
            changeContrast(tile, contrast);
        });
    if (highlights != 0 || shadows != 0)
        steps.add(LocalTone::highlightsAndShadows(highlights, shadows));
    if (whites != 0 || blacks != 0)
        steps.add([=](const Place&, Tile& tile) { changeWhitesAndBlacks(tile, whites, blacks); });
    if (clarity != 0)
        steps.add(LocalTone::structure(clarity));
    return steps.all();
}

static EffectKind development(const char* identifier)
{
    return {
        .identifier = identifier,
        .idForPreset = "VQRLDevelopCommonEffect",
        .parameters = {data("Texture", DataType::NamedFile), exposure("Exposure"),
            balance("Contrast"), clipping(WhitePixels, balance("Highlights")),
            clipping(WhitePixels, balance("Whites")), clipping(BlackPixels, balance("Shadows")),
            clipping(BlackPixels, balance("Blacks")), balance("Clarity")},
        .prepare = prepareDevelopment,
        .readsMap = true,
        .prepareForScene = prepareDevelopmentOfScene,
    };
}

// The second belongs to camera files.
static const bool registered = registerEffect(development("VQRLDevelopCommonEffect"))
    && registerEffect(development("VQRLRawDevelopCommonEffect"));
