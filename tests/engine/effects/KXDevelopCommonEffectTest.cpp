#include "RenderedEffect.h"

#include <gtest/gtest.h>

using Settings = std::map<std::string, RenderedEffect::Setting>;

// Light and dark patches with texture.
static Tile patches()
{
    Tile tile(QRect(0, 0, 300, 200));
    for (int y = 0; y < tile.height(); ++y)
        for (int x = 0; x < tile.width(); ++x) {
            const float value = 0.08f + 0.28f * ((x / 75 + y / 50) % 4) + (x + y) % 5 * 0.01f;
            tile.row(0, y)[x] = value;
            tile.row(1, y)[x] = value * 0.9f;
            tile.row(2, y)[x] = value * 0.7f;
        }
    return tile;
}

static Tile rendered(const char* effect, const Settings& settings, const Tile& picture)
{
    RenderedEffect rendering(effect, settings);
    rendering.look(picture);
    return rendering.picture(picture);
}

TEST(KXDevelopCommonEffect, WorksLikeTheToneFilter)
{
    const Tile picture = patches();
    Tile expected = rendered("VQRLToneEffect", {{"Exposure", {-25}}, {"Contrast", {40}}}, picture);
    expected
        = rendered("VQRLHighlightsEffect", {{"Highlights", {-70}}, {"Shadows", {60}}}, expected);
    expected = rendered("VQRLBlackWhiteEffect", {{"Whites", {30}}, {"Blacks", {-40}}}, expected);

    const Tile developed = rendered("VQRLDevelopCommonEffect",
        {{"Exposure", {-25}}, {"Contrast", {40}}, {"Highlights", {-70}}, {"Shadows", {60}},
            {"Whites", {30}}, {"Blacks", {-40}}},
        picture);
    for (int channel = 0; channel < 3; ++channel)
        EXPECT_LT(
            cv::norm(developed.planes[channel], expected.planes[channel], cv::NORM_INF), 1e-4);
}

TEST(KXDevelopCommonEffect, ExposesOnceWhereTheLightIsStillOpen)
{
    const struct {
        const char* what;
        bool isSceneLight, isMerged, isExposedInScene;
    } cases[] = {{"camera file", true, false, true}, {"merged", true, true, false},
        {"any other file", false, false, false}};
    const EffectKind& kind = *effectKind("VQRLRawDevelopCommonEffect");
    std::vector<EffectValues::Value> values;
    for (const ParameterKind& parameter : kind.parameters)
        values.push_back({parameter.identifier.toStdString(), 0, 0});
    values[1].value = 50; // 2 stops

    for (const auto& [what, isSceneLight, isMerged, isExposedInScene] : cases) {
        PictureInfo info;
        info.isSceneLight = isSceneLight;
        info.isMerged = isMerged;
        const Tile map = patches();
        Place place;
        place.pictureSize = map.rect().size();
        const EffectInput input{info, map, place, {}};
        Tile scene = map.clone(), shown = map.clone();
        kind.prepareForScene(EffectValues(values), input)(place, scene);
        kind.prepare(EffectValues(values), input)(place, shown);
        EXPECT_FLOAT_EQ(scene.row(0, 9)[9] / map.row(0, 9)[9], isExposedInScene ? 4 : 1) << what;
        EXPECT_EQ(shown.row(0, 9)[9] > map.row(0, 9)[9], !isExposedInScene) << what;
    }
}

TEST(KXDevelopCommonEffect, BringsOutDetail)
{
    const auto texture = [](const Tile& tile) {
        cv::Scalar mean, deviation;
        cv::meanStdDev(tile.planes[0](cv::Rect(90, 10, 40, 30)), mean, deviation);
        return deviation[0];
    };
    const Tile picture = patches();
    const char* effect = "VQRLDevelopCommonEffect";
    EXPECT_GT(texture(rendered(effect, {{"Clarity", {100}}}, picture)), 1.3 * texture(picture));
    EXPECT_LT(texture(rendered(effect, {{"Clarity", {-100}}}, picture)), 0.7 * texture(picture));
}
