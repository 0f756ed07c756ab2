#include "crop/HWNCropDescription.h"

#include <numbers>

static HWNCropDescription crop(QRectF rect, double rotation, QSizeF imageSize = {400, 300})
{
    HWNCropDescription description;
    description.setCropRect(rect);
    description.setRotation(rotation);
    description.setImageSize(imageSize);
    return description;
}

TEST(HWNCropDescription, LeadsFromCanvasToCroppedPixels)
{
    const double quarter = std::numbers::pi / 2;
    const struct {
        const char* what;
        HWNCropDescription crop;
        QPointF canvas, cropped;
    } cases[] = {
        {"without crop", {}, {7, 9}, {7, 9}},
        {"upright", crop({100, 50, 200, 100}, 0), {100, 50}, {0, 0}},
        // The rectangle stands on its right side: its bottom left corner is on the bottom right.
        {"turned, corner", crop({100, 50, 200, 100}, quarter), {250, 0}, {0, 0}},
        {"turned, center", crop({100, 50, 200, 100}, quarter), {200, 100}, {100, 50}},
        {"turned, top right", crop({100, 50, 200, 100}, quarter), {150, 200}, {200, 100}},
    };
    for (const auto& [what, crop, canvas, cropped] : cases) {
        const QPointF found = crop.appropriateAffineTransform().map(canvas);
        EXPECT_NEAR(found.x(), cropped.x(), 1e-9) << what;
        EXPECT_NEAR(found.y(), cropped.y(), 1e-9) << what;
    }
}

TEST(HWNCropDescription, KnowsTheWholePicture)
{
    EXPECT_TRUE(HWNCropDescription().isIdentity());
    EXPECT_TRUE(HWNCropDescription::descriptionForImageSize({400, 300}).isIdentity());
    EXPECT_TRUE(crop({0, 0, 400, 300}, 2 * std::numbers::pi).isIdentity());
    EXPECT_FALSE(crop({0, 0, 400, 299}, 0).isIdentity());
    EXPECT_FALSE(crop({0, 0, 400, 300}, 0.01).isIdentity());
}

TEST(HWNCropDescription, LivesThroughItsDictionary)
{
    HWNCropDescription description = crop({10.5, 20, 300, 200}, -0.25);
    description.setAspectRatio(KXAspectRatio8x11);
    description.setGuidesType(1);
    description.setIsAdjustingRotation(true);

    HWNCropDescription read;
    read.initWithDictionary(description.cropDescriptionDictionary());
    EXPECT_EQ(read, description);
    EXPECT_FALSE(read.isAdjustingRotation());

    read.initWithDictionary({{"cropRect", "{{1, nan}, {3"}, {"rotation", "inf"}});
    EXPECT_EQ(read, HWNCropDescription());
}

TEST(HWNCropDescription, ComparesRatios)
{
    const struct {
        QSizeF a, b;
        bool isEqual, isEqualUpright;
    } cases[] = {
        {{300, 200}, KXAspectRatio3x2, true, true},
        {{200, 300}, KXAspectRatio3x2, true, false},
        {{301, 200}, KXAspectRatio3x2, false, false},
        {{3, 3}, KXAspectRatio1x1, true, true},
        {KXAspectRatioFreeform, KXAspectRatio1x1, false, false},
        {KXAspectRatioFreeform, KXAspectRatioOriginal, false, false},
        {KXAspectRatioTransposed, KXAspectRatioTransposed, true, true},
        {{0, 0}, KXAspectRatio4x3, false, false},
    };
    for (const auto& [a, b, isEqual, isEqualUpright] : cases) {
        EXPECT_EQ(HWNCropDescription::cropRatio(a, b), isEqual) << a.width() << b.width();
        EXPECT_EQ(HWNCropDescription::cropRatio(b, a, true), isEqualUpright)
            << a.width() << b.width();
    }
}
