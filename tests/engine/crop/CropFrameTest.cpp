#include "crop/CropFrame.h"

#include "crop/turning.h"

#include <numbers>
#include <random>

static constexpr double degree = std::numbers::pi / 180;

static void expectSound(const CropFrame& frame)
{
    const HWNCropDescription& crop = frame.crop();
    const QRectF rect = crop.cropRect();
    const QSizeF box = sizeWhenTurned(rect.size(), crop.rotation());
    const QPointF corner = rect.center() - QPointF(box.width(), box.height()) / 2;
    EXPECT_TRUE(
        QRectF({}, crop.imageSize()).adjusted(-1e-6, -1e-6, 1e-6, 1e-6).contains({corner, box}));
    EXPECT_GE(std::min(rect.width(), rect.height()), 50);
    EXPECT_EQ(QRectF(rect.toRect()), rect) << "whole pixels";

    QSizeF ratio = crop.aspectRatio();
    if (ratio == KXAspectRatioOriginal)
        ratio = crop.imageSize();
    if (ratio.width() > 0) {
        const double wanted = ratio.width() / ratio.height();
        EXPECT_LT(std::min(std::abs(rect.width() - rect.height() * wanted),
                      std::abs(rect.height() - rect.width() / wanted)),
            2); // pixels
    }
}

// Whatever is done, in any order.
TEST(CropFrame, StaysInThePhotographAndInItsRatio)
{
    std::mt19937 random(7);
    const auto between
        = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    const QSizeF ratios[] = {KXAspectRatioFreeform, KXAspectRatioOriginal, {16, 9}, {2, 3}};
    for (int orientation = 1; orientation <= 8; ++orientation) {
        CropFrame frame({}, {900, 600}, orientation);
        for (int step = 0; step < 400; ++step) {
            SCOPED_TRACE(testing::Message() << orientation << ' ' << step);
            const QPointF way(between(-300, 300), between(-300, 300));
            switch (step % 5) {
            case 0:
                frame.setAngle(between(-0.9, 0.9));
                break;
            case 1:
                frame.dragSide({step / 5 % 3 - 1, step / 15 % 2 * 2 - 1}, way);
                break;
            case 2:
                frame.moveBy(way);
                break;
            case 3:
                frame.setAspectRatio(ratios[step / 5 % 4]);
                break;
            case 4:
                frame.setSize({between(0, 2000), step % 2 ? frame.size().height() : 400});
            }
            expectSound(frame);
            if (testing::Test::HasFailure())
                return;
        }
    }
}

TEST(CropFrame, MeansThePictureAsItIsSeen)
{
    for (int orientation = 1; orientation <= 8; ++orientation) {
        SCOPED_TRACE(orientation);
        const bool isStanding = orientation > 4;
        CropFrame frame({}, {1200, 800}, orientation);
        EXPECT_EQ(frame.size(), isStanding ? QSizeF(800, 1200) : QSizeF(1200, 800));
        frame.setAspectRatio(KXAspectRatio16x9);
        EXPECT_EQ(frame.size(), isStanding ? QSizeF(800, 450) : QSizeF(1200, 675));
        EXPECT_EQ(frame.aspectRatio(), KXAspectRatio16x9);
        frame.setAngle(10 * degree);
        EXPECT_NEAR(frame.angle(), 10 * degree, 1e-9);
        const bool isMirrored = QList{2, 4, 5, 7}.contains(orientation);
        EXPECT_NEAR(frame.crop().rotation(), (isMirrored ? -10 : 10) * degree, 1e-9);
    }
}

TEST(CropFrame, LosesNothingByTrying)
{
    for (int width = 5000; width < 5060; ++width) {
        CropFrame frame({}, {6000, 4000}, 1);
        frame.setAspectRatio(KXAspectRatioFreeform);
        frame.setSize({double(width), 3001});
        const QRectF drawn = frame.crop().cropRect();
        const auto expectDrawn = [&](const char* what) {
            EXPECT_EQ(frame.crop().cropRect(), drawn) << what << ", " << width;
        };
        frame.setAngle(45 * degree);
        EXPECT_LT(frame.size().width(), 4000);
        frame.setAngle(0);
        expectDrawn("turned and back");
        for (const double step : {0.1, 0.1, 0.1, -0.1, -0.1, -0.1})
            frame.setAngle((frame.angle() / degree + step) * degree);
        EXPECT_EQ(frame.crop().rotation(), 0);
        expectDrawn("turned and back in steps");
        frame.setAngle(8 * degree);
        frame.setAspectRatio(frame.size());
        frame.setAspectRatio(KXAspectRatioFreeform);
        frame.setAngle(0);
        expectDrawn("locked and unlocked while it was turned");
        for (const QSizeF ratio : {KXAspectRatio1x1, KXAspectRatio16x9, drawn.size()})
            frame.setAspectRatio(ratio);
        expectDrawn("other ratios");
        frame.moveBy({50, 0});
        frame.moveBy({-50, 0});
        expectDrawn("moved and back");
        frame.setTurning(true);
        frame = CropFrame(frame.crop(), {6000, 4000}, 1);
        EXPECT_FALSE(frame.isTurning());
        frame.setAspectRatio(KXAspectRatioFreeform);
        expectDrawn("entered again");
    }
}

TEST(CropFrame, TakesTheNearestPossibleSize)
{
    const struct {
        const char* what;
        QSizeF ratio, drawn, typed, size;
        double angle = 0;
    } cases[] = {
        {"too wide", KXAspectRatioFreeform, {600, 300}, {9999, 300}, {1200, 300}},
        {"too narrow", KXAspectRatioFreeform, {600, 300}, {3, 300}, {50, 300}},
        {"turned and too wide", KXAspectRatioFreeform, {600, 300}, {9999, 300}, {1117, 300}, 0.5},
        {"leads its ratio", KXAspectRatio3x2, {600, 400}, {300, 400}, {300, 200}},
        {"too high in its ratio", KXAspectRatio3x2, {600, 400}, {600, 9999}, {1200, 800}},
        {"too low in its ratio", KXAspectRatio3x2, {600, 400}, {600, 10}, {75, 50}},
    };
    for (const auto& [what, ratio, drawn, typed, size, angle] : cases) {
        CropFrame frame({}, {1200, 800}, 1);
        frame.setAspectRatio(KXAspectRatioFreeform);
        frame.setSize(drawn);
        frame.setAspectRatio(ratio);
        frame.setAngle(angle);
        frame.setSize(typed);
        EXPECT_EQ(frame.size(), size) << what;
    }
}

TEST(CropFrame, RefusesWhatHasNoRoom)
{
    CropFrame frame({}, {400, 100}, 1);
    const HWNCropDescription before = frame.crop();
    frame.setAspectRatio({1, 9});
    EXPECT_EQ(frame.crop(), before);

    CropFrame narrow({}, {400, 60}, 1);
    narrow.setAngle(45 * degree); // 50 x 50 would need 71
    EXPECT_EQ(narrow.angle(), 0);
}
