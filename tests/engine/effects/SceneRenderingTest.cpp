#include "effects/SceneRendering.h"

#include <gtest/gtest.h>

#include <opencv2/imgproc.hpp>

template <class F> static Tile picture(int width, int height, F light)
{
    Tile tile(QRect(0, 0, width, height));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Color c = light(x, y);
            tile.row(0, y)[x] = c.r;
            tile.row(1, y)[x] = c.g;
            tile.row(2, y)[x] = c.b;
        }
    return tile;
}

static Place placeOf(const Tile& whole)
{
    Place place;
    place.pictureSize = whole.rect().size();
    return place;
}

static Tile toneMapped(const Tile& scene, bool isMerged, bool isSceneLight = true)
{
    PictureInfo info;
    info.isSceneLight = isSceneLight;
    const TileWork work = toneMapping({info, scene, placeOf(scene), {}}, isMerged);
    Tile out = scene.clone();
    work(placeOf(scene), out);
    return out;
}

static float stopsAt(const Tile& tile, int x, int y)
{
    return stops(opened({tile.row(0, y)[x], tile.row(1, y)[x], tile.row(2, y)[x]}));
}

TEST(SceneRendering, LeavesNoRimsAlongEdges)
{
    for (const float edge : {4.f, 8.f})
        for (const bool isMerged : {false, true}) {
            const Tile scene = picture(384, 64, [&](int x, int) {
                return Color{1, 1, 1} * std::exp2(x < 192 ? -edge + 1 : 1);
            });
            const Tile out = toneMapped(scene, isMerged);
            for (const int x : {40, 100, 150, 180, 187}) {
                EXPECT_NEAR(stopsAt(out, x, 32), stopsAt(out, 8, 32), 0.2)
                    << edge << " stops, merged " << isMerged << " at " << x;
                EXPECT_NEAR(stopsAt(out, 383 - x, 32), stopsAt(out, 375, 32), 0.2)
                    << edge << " stops, merged " << isMerged << " at " << 383 - x;
            }
        }
}

TEST(SceneRendering, ShowsAllOfAScene)
{
    // Light from 1/1000 to 1000, a stripe for every step of 2.
    const Tile scene = picture(400, 40, [](int x, int) {
        return Color{1, 1, 1} * std::exp2(x / 20 - 10.f);
    });
    PictureInfo info;
    Tile plain = scene.clone();
    plainRendering(info)(placeOf(scene), plain);
    const Tile merged = toneMapped(scene, true);
    for (const Tile* out : {static_cast<const Tile*>(&plain), &merged})
        for (int stripe = 1; stripe < 20; ++stripe)
            EXPECT_GE(out->row(1, 20)[stripe * 20 + 10], out->row(1, 20)[stripe * 20 - 10]);
    EXPECT_LT(merged.row(1, 20)[10], 0.15); // blacks stay black
    EXPECT_GT(merged.row(1, 20)[390], 0.94);
    EXPECT_GT(merged.row(1, 20)[290] - merged.row(1, 20)[110], 0.45);
    for (int stripe = 4; stripe < 16; ++stripe) // all of them can be told apart
        EXPECT_GT(merged.row(1, 20)[stripe * 20 + 10], merged.row(1, 20)[stripe * 20 - 10] + 0.01);
}

TEST(SceneRendering, KeepsTheShapeOfLargeWhites)
{
    // Lit marble beside a dark nave: waves of a quarter of a stop.
    const Tile scene = picture(600, 200, [](int x, int y) {
        return Color{1, 1, 1} * std::exp2(x < 350 ? -4.f : 2 + 0.125f * std::sin(y * 0.4f));
    });
    const Tile out = toneMapped(scene, true);
    cv::Scalar mean, deviation;
    cv::meanStdDev(out.planes[1].colRange(400, 600), mean, deviation);
    EXPECT_GT(mean[0], 0.86);
    EXPECT_GT(deviation[0], 0.004);
}

TEST(SceneRendering, KeepsTheHueOfLamps)
{
    // Where the middle color lies between the two others, 0 to 1.
    const auto hue = [](Color light) {
        const float low = smallest(light), high = largest(light);
        return (light.r + light.g + light.b - 2 * low - high) / std::max(high - low, 1e-3f);
    };
    const struct {
        const char* what;
        Color color;
        float change; // of the hue, at most
    } cases[] = {{"blue", {0.02f, 0.06f, 1}, 0}, {"violet", {0.12f, 0.02f, 1}, 0},
        {"green", {0.06f, 1, 0.02f}, 0}, {"red", {1, 0.06f, 0.02f}, 0}, {"white", {1, 1, 1}, 0},
        {"the sun turns golden", {1, 0.5f, 0.1f}, 0.2f}};
    for (const auto& [what, color, change] : cases) {
        // Up to ten stops over white, in tenths.
        Tile ramp
            = picture(100, 1, [&light = color](int x, int) { return light * std::exp2(0.1f * x); });
        plainRendering({})(placeOf(ramp), ramp);
        float mostChange = 0;
        for (int x = 0; x < 100; ++x) {
            const Color value{ramp.row(0, 0)[x], ramp.row(1, 0)[x], ramp.row(2, 0)[x]};
            mostChange = std::max(mostChange, std::abs(hue(decoded(value)) - hue(color)));
        }
        EXPECT_NEAR(mostChange, change, 0.05) << what;
    }
}

TEST(SceneRendering, TellsSignsFromTheirGlow)
{
    const Color letters{9, 1.5f, 0.9f}, wall{0.07f, 0.05f, 0.04f};
    const Tile scene = picture(600, 200, [&](int x, int y) {
        const bool isNearSign = std::abs(x - 300) < 60 && std::abs(y - 100) < 20;
        return isNearSign && x % 12 < 4 ? letters : isNearSign ? wall + letters * 0.04f : wall;
    });
    const Tile out = toneMapped(scene, true);
    const float* green = out.row(1, 100); // red is strongest in both
    EXPECT_GT(green[301], 0.9);
    EXPECT_LT(green[308], 0.65);
}

TEST(SceneRendering, LooksAlikeInAnySize)
{
    const Tile full = picture(1200, 80, [](int x, int y) {
        const float stops = -7 + 3 * ((x / 170 + y / 40) % 4);
        return Color{1, 0.8, 0.5} * std::exp2(stops + 0.2f * std::sin(x * 0.9f + y));
    });
    const auto reduced = [](const Tile& tile, double scale) {
        Tile small;
        for (int i = 0; i < 3; ++i)
            cv::resize(tile.planes[i], small.planes[i], {}, scale, scale, cv::INTER_AREA);
        return small;
    };
    PictureInfo info;
    info.isSceneLight = true;
    const Tile map = reduced(full, 0.8);
    const TileWork work = toneMapping({info, map, placeOf(map), {}}, true);
    Tile exported = full.clone(), preview = reduced(full, 0.25);
    work(placeOf(exported), exported);
    work(placeOf(preview), preview);
    const Tile expected = reduced(exported, 0.25);
    for (int i = 0; i < 3; ++i)
        EXPECT_LT(cv::norm(preview.planes[i], expected.planes[i], cv::NORM_L1),
            0.005 * preview.planes[i].total());
}

TEST(SceneRendering, ShowsMergedLightAsBrightWhateverItsScale)
{
    // A room with a window, as the middle exposure of different brackets sees it.
    const auto rendered = [](float stops, double brightestExposure,
                              std::optional<float> lightValue = {}, bool isMiddleDark = false) {
        Tile room = picture(300, 200, [stops](int x, int y) {
            const bool isWindow = x > 200 && y < 100;
            return Color{1, 0.9f, 0.7f} * std::exp2(stops + (isWindow ? 7 : 0) + 0.01f * y);
        });
        PictureInfo info;
        info.isSceneLight = info.isMerged = true;
        info.brightestExposure = brightestExposure;
        info.lightValue = lightValue;
        info.isMiddleDark = isMiddleDark;
        toneMapping({info, room, placeOf(room), {}}, true)(placeOf(room), room);
        return room;
    };
    for (const float stops : {-12.f, -4.f, 3.f}) {
        const Tile day = rendered(stops, -stops);
        EXPECT_NEAR(day.row(1, 150)[50], 0.55, 0.05) << stops;
        EXPECT_NEAR(day.row(1, 50)[250], 0.95, 0.05) << stops;
    }
    // Dark even in the longest exposure: a night, unless the exposure data tell of daylight.
    EXPECT_NEAR(rendered(-11, 4).row(1, 150)[50], 0.1, 0.05);
    EXPECT_NEAR(rendered(-11, 6).row(1, 150)[50], 0.1, 0.05); // also where that one is very long
    EXPECT_NEAR(rendered(-11, 4, 12.f).row(1, 150)[50], 0.1, 0.05);
    EXPECT_NEAR(rendered(-11, 4, 19.f).row(1, 150)[50], 0.55, 0.05);
    // Many dark exposures make no night.
    EXPECT_NEAR(rendered(-16, 16, {}, true).row(1, 150)[50], 0.55, 0.05);
}

TEST(SceneRendering, ShowsTheSkyOfAGreyDayWhite)
{
    const auto brightestOf = [](Color sky) {
        const Tile day = picture(300, 200, [sky](int x, int y) {
            return y < 80 ? sky * (1 + 0.0005f * x) : Color{0.08f, 0.1f, 0.06f} * (1 + 0.002f * x);
        });
        const Tile out = toneMapped(day, true);
        return Color{out.row(0, 40)[270], out.row(1, 40)[270], out.row(2, 40)[270]};
    };
    EXPECT_GT(smallest(brightestOf({1, 1, 1})), 0.96);
    const Color blue = brightestOf({0.5f, 0.75f, 1.1f});
    EXPECT_GT(blue.b - blue.r, 0.2); // which white would drown
}

TEST(SceneRendering, KeepsTheExposureOfSinglePictures)
{
    const struct {
        const char* what;
        float most, few; // display values of most of the picture and of a window in it
    } cases[] = {{"day", 0.5, 0.9}, {"night", 0.02, 0.95}, {"snow", 0.9, 0.2}};
    for (const auto& [what, most, few] : cases) {
        const Tile photograph = picture(300, 200, [&, m = most, f = few](int x, int y) {
            return Color{1, 1, 1} * (x > 120 && x < 180 && y > 80 && y < 120 ? f : m);
        });
        const Tile out = toneMapped(photograph, false, false);
        EXPECT_NEAR(out.row(1, 20)[20], most, 0.1) << what;
        EXPECT_NEAR(out.row(1, 100)[150], few, 0.1) << what;
    }
}

TEST(SceneRendering, KeepsWhiteAndEvenColorsOfSinglePictures)
{
    const Color brown{0.47f, 0.35f, 0.24f};
    const auto isInside = [](int x, int y) { return std::hypot(x - 150, y - 100) < 50; };
    const Tile photograph = picture(300, 200, [&](int x, int y) {
        return isInside(x, y) ? brown : Color{1, 1, 1};
    });
    const Tile out = toneMapped(photograph, false, false);
    EXPECT_NEAR(stopsAt(out, 150, 100), stopsAt(photograph, 150, 100), 0.33);
    for (int y = 0; y < 200; ++y)
        for (int x = 0; x < 300; ++x) {
            const float expected = isInside(x, y) ? out.row(2, 100)[150] : 1;
            ASSERT_NEAR(out.row(2, y)[x], expected, isInside(x, y) ? 0.02 : 0.002)
                << x << ", " << y;
        }
}

TEST(SceneRendering, TakesCameraFilesAsBrightAsTheirPreview)
{
    PictureInfo camera;
    camera.isRaw = camera.isSceneLight = true;
    camera.baselineExposure = 0.5;
    const Tile grey = picture(8, 8, [](int, int) { return Color{0.18f, 0.18f, 0.18f}; });
    Tile ours = grey.clone(), profiled = grey.clone();
    plainRendering(camera)(placeOf(grey), ours);
    EXPECT_NEAR(ours.row(1, 4)[4], encoded(0.18f * std::exp2(1.35f)), 0.02);

    plainRendering(camera, {0, 0.5, 1, 1, 1})(placeOf(grey), profiled);
    EXPECT_NEAR(profiled.row(1, 4)[4], encoded(0.18f * std::exp2(0.5f) * 2), 1e-3);
}
