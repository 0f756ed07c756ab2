#include "effects/LensWarp.h"
#include "effects/Effect.h"
#include "effects/LensProfile.h"

#include <gtest/gtest.h>

#include <map>

static EffectValues lensValues(const std::map<std::string, double>& changes)
{
    std::vector<EffectValues::Value> values;
    for (const ParameterKind& parameter : effectKind("VQRLLensCorrectionEffect")->parameters) {
        const std::string name = parameter.identifier.toStdString();
        const auto found = changes.find(name);
        const double value = found == changes.end() ? parameter.defaultValue : found->second;
        values.push_back({name, value, parameter.defaultValue});
    }
    return EffectValues(values);
}

static PictureInfo photograph(int orientation = 1)
{
    PictureInfo info;
    info.size = {600, 400};
    info.orientation = orientation;
    return info;
}

static QPointF placeOf(const Warp& warp, QPointF place, int channel = 1)
{
    float x = 0, y = 0;
    warp.places(channel, place, {1, 0}, 1, &x, &y);
    return {x, y};
}

TEST(LensWarp, MovesPixels)
{
    const QPointF middle(300, 200), topLeft(0, 0), left(0, 200), top(300, 0);
    const struct {
        const char* what;
        std::map<std::string, double> values;
        int orientation;
        QPointF place, source;
    } cases[] = {
        {"scale", {{"Scale", 150}}, 1, topLeft, {100, 400. / 6}},
        {"offset to the right", {{"OffsetX", 50}}, 1, middle, {150, 200}},
        {"offset upwards", {{"OffsetY", 50}}, 1, middle, {300, 300}},
        {"offset upwards of a portrait", {{"OffsetY", 50}}, 6, middle, {450, 200}},
        {"turn against the clock", {{"Rotate", 30}}, 1, {400, 200}, {386.603, 250}},
        {"wider", {{"Aspect", 100}}, 1, topLeft, {300 - 300 / std::sqrt(2), 0}},
        {"higher", {{"Aspect", -100}}, 1, topLeft, {0, 200 - 200 / std::sqrt(2)}},
        {"taken from below", {{"Vertical", -100}}, 1, topLeft, {120, 0}},
        {"taken from below, the near side", {{"Vertical", -100}}, 1, {0, 400}, {0, 400}},
        {"taken from above", {{"Vertical", 100}}, 1, {0, 400}, {120, 400}},
        {"taken from the left", {{"Horizontal", -100}}, 1, topLeft, {0, 80}},
        {"portrait taken from below", {{"Vertical", -100}}, 6, topLeft, {0, 80}},
        {"bent outwards, fills the frame", {{"Distortion", 100}}, 1, top, top},
        {"bent inwards, fills the frame", {{"Distortion", -100}}, 1, topLeft, topLeft},
        {"all keep the center", {{"Distortion", 40}, {"Rotate", 10}, {"Scale", 80}}, 1, middle,
            middle},
    };
    for (const auto& [what, values, orientation, place, source] : cases) {
        const auto warp = lensWarp(lensValues(values), photograph(orientation), orientation);
        ASSERT_TRUE(warp) << what;
        const QPointF found = placeOf(*warp, place);
        EXPECT_NEAR(found.x(), source.x(), 0.1) << what;
        EXPECT_NEAR(found.y(), source.y(), 0.1) << what;
    }
}

// Another orientation gives other values, which do the same to the photograph.
TEST(LensWarp, StaysOnAPhotographThatIsTurned)
{
    const QPointF places[] = {{20, 30}, {570, 60}, {310, 390}};
    for (const int stored : {1, 6})
        for (int before = 1; before <= 8; ++before)
            for (int after = 1; after <= 8; ++after) {
                std::map<std::string, double> values{{"Vertical", 60}, {"Horizontal", -40},
                    {"Rotate", 12}, {"Aspect", 30}, {"Scale", 110}, {"OffsetX", 15},
                    {"OffsetY", 25}};
                const auto warp = lensWarp(lensValues(values), photograph(stored), before);
                for (const auto& [name, value] :
                    turnedLens(lensValues(values), before, after).asKeyValueRange())
                    values[name.toStdString()] = value;
                const auto turned = lensWarp(lensValues(values), photograph(stored), after);
                for (const QPointF place : places)
                    EXPECT_LT(
                        (placeOf(*warp, place) - placeOf(*turned, place)).manhattanLength(), 0.001)
                        << stored << ": " << before << " to " << after;
            }
}

// What an extreme perspective shows far beyond the horizon is no part of the picture again.
TEST(LensWarp, StaysWithinNumbersBeyondTheHorizon)
{
    const auto warp = lensWarp(lensValues({{"Vertical", 100}, {"Horizontal", 100}, {"Scale", 50},
                                   {"OffsetX", 100}, {"OffsetY", 100}}),
        photograph(), 1);
    ASSERT_TRUE(warp && !warp->toFrame().isIdentity());
    for (const QPointF corner :
        {QPointF(0, 0), QPointF(600, 0), QPointF(0, 400), QPointF(600, 400)})
        EXPECT_TRUE(qIsFinite(placeOf(*warp, corner).x()) && qIsFinite(placeOf(*warp, corner).y()));
}

TEST(LensWarp, LeavesPixelsWhereTheyAre)
{
    EXPECT_FALSE(lensWarp(lensValues({}), photograph(), 1));
    EXPECT_FALSE(lensWarp(lensValues({{"Vignette", 50}, {"DefringeOn", 10}}), photograph(), 1));
    EXPECT_FALSE(lensWarp( // of a lens that nobody knows
        lensValues({{"AutoLensCorrectionOn", 10}, {"ChromaticAberrationOn", 10}}), photograph(),
        1));
}

static PictureInfo byKnownLens()
{
    PictureInfo info = photograph();
    info.size = {6000, 4000};
    info.cameraMaker = "Canon";
    info.cameraModel = "EOS 5D Mark II";
    info.lens = "EF24-105mm f/4L IS USM";
    info.focalLength = 24;
    info.fNumber = 4;
    return info;
}

TEST(LensWarp, KnowsLenses)
{
    const PictureInfo info = byKnownLens();
    EXPECT_TRUE(hasLensProfile(info));
    PictureInfo unknown = info;
    unknown.lens = "Pinhole 35mm";
    EXPECT_FALSE(hasLensProfile(unknown));

    const auto straight = lensWarp(lensValues({{"AutoLensCorrectionOn", 10}}), info, 1);
    ASSERT_TRUE(straight);
    EXPECT_EQ(straight->colorShift(), 0);
    // At 24 mm this lens bends straight lines outwards by some percent, most in the corners.
    const double atTop = placeOf(*straight, {3000, 0}).y(),
                 atCorner = placeOf(*straight, {0, 0}).y();
    EXPECT_NEAR(atTop, 0, 3);
    EXPECT_GT(atCorner, atTop + 10);
    EXPECT_LT(atCorner, atTop + 200);

    const auto clean = lensWarp(lensValues({{"ChromaticAberrationOn", 10}}), info, 1);
    ASSERT_TRUE(clean && clean->colorShift() > 0);
    EXPECT_NEAR(placeOf(*clean, {0, 0}, 1).x(), 0, 0.1);
    const double fringe = std::abs(placeOf(*clean, {0, 0}, 0).x());
    EXPECT_GT(fringe, 0.2);
    EXPECT_LT(fringe, 10);

    PictureInfo measured = photograph();
    measured.redScale = 1.001;
    const auto fitted = lensWarp(lensValues({{"ChromaticAberrationOn", 10}}), measured, 1);
    ASSERT_TRUE(fitted && fitted->colorShift() > 0);
    EXPECT_NEAR(placeOf(*fitted, {0, 0}, 0).x(), -0.3, 0.01);
    EXPECT_NEAR(placeOf(*fitted, {0, 0}, 2).x(), 0, 0.01);

    for (PictureInfo merged : {info, measured}) {
        merged.isWithoutFringes = true;
        EXPECT_FALSE(lensWarp(lensValues({{"ChromaticAberrationOn", 10}}), merged, 1));
    }
}
