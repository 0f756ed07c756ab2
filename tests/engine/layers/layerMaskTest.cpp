#include "PostedNotifications.h"
#include "TestOwner.h"
#include "testFilters.h"
#include "wait.h"

#include "layers/KXMask.h"
#include "layers/MaskPreview.h"
#include "layers/maskClipboard.h"
#include "pictures/KXImage.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include <gtest/gtest.h>

namespace {

// A layer in a picture of 600 x 400 pixels, whose mask shows it only in the bottom left quarter.
class layerMaskTest : public testing::Test {
protected:
    layerMaskTest()
    {
        layer->setOwner(&owner);
        cv::Mat quarter(400, 600, CV_32FC1, cv::Scalar(0));
        quarter(cv::Rect(0, 200, 300, 200)) = 1;
        MaskState state;
        state.pixels = MaskPixels::fromPlane(quarter);
        layer->applyMask(std::make_shared<KXMask>(state));
        owner.reports.clear();
    }

    TestOwner owner;
    std::shared_ptr<KXLayer> layer = std::make_shared<KXLayer>();
};

} // namespace

TEST_F(layerMaskTest, ComesBackFromACopy)
{
    const auto mask = layer->mask();
    const auto copy = layer->getMask();
    bool isShown = false;
    layer->applyMask(nullptr, [&] { isShown = true; });
    EXPECT_FALSE(layer->hasMask());
    EXPECT_TRUE(layer->isMaskEmpty());
    EXPECT_FALSE(isShown) << "never within the call";
    EXPECT_TRUE(processEventsUntil([&] { return isShown; }));

    layer->applyMask(copy);
    EXPECT_TRUE(layer->hasMask());
    EXPECT_FALSE(layer->isMaskEmpty());
    EXPECT_EQ(layer->mask(), mask) << "the same for the layer's life";
    layer->createMask();
    EXPECT_TRUE(layer->isMaskEmpty());
}

TEST_F(layerMaskTest, GoesThroughTheClipboard)
{
    layer->mask()->setDensity(30);
    layer->mask()->setFeather(12.5);
    copyMask(*layer);
    ASSERT_TRUE(canPasteMask());
    const auto other = std::make_shared<KXLayer>();
    copyMask(*other); // has none
    const auto pastesTheSame = [&] {
        other->applyMask(nullptr);
        pasteMask(*other);
        const cv::Mat pasted = other->mask()->state()->pixels.plane();
        return !pasted.empty() && other->mask()->density() == 30 && other->mask()->feather() == 12.5
            && cv::norm(pasted, layer->mask()->state()->pixels.plane(), cv::NORM_INF) == 0;
    };
    EXPECT_TRUE(pastesTheSame());

    auto* received = new QMimeData; // by another program
    const QMimeData* sent = QGuiApplication::clipboard()->mimeData();
    for (const QString& type : sent->formats())
        received->setData(type, sent->data(type));
    QGuiApplication::clipboard()->setMimeData(received);
    EXPECT_TRUE(pastesTheSame());
}

TEST_F(layerMaskTest, LiesInOtherPicturesAsItWasSeen)
{
    const cv::Mat quarters = (cv::Mat_<float>(2, 2) << 0, 0.2, 0.5, 1);
    MaskState state;
    state.pixels = MaskPixels::fromPlane(quarters);
    layer->applyMask(std::make_shared<KXMask>(state));
    TestOwner otherOwner;
    const auto other = std::make_shared<KXLayer>(), second = std::make_shared<KXLayer>();
    other->setOwner(&otherOwner);
    second->setOwner(&owner);
    const auto seen = [](const KXLayer& shown) {
        const int turn = shown.owner()->orientation();
        const auto mask = shown.mask()->buffer()->imageByApplyingOrientation(turn);
        return mask->resize({2, 2})->pixels();
    };
    for (owner.turn = 1; owner.turn <= 8; ++owner.turn) {
        for (otherOwner.turn = 1; otherOwner.turn <= 8; ++otherOwner.turn) {
            copyMask(*layer);
            pasteMask(*other);
            EXPECT_LT(cv::norm(seen(*layer), seen(*other), cv::NORM_INF), 700)
                << owner.turn << " to " << otherOwner.turn;
        }
    }

    owner.turn = 1;
    copyMask(*layer);
    owner.turn = 6;
    pasteMask(*second);
    EXPECT_EQ(second->mask()->state()->pixels.revision(), layer->mask()->state()->pixels.revision())
        << "in its own picture it covers the same things";
}

TEST_F(layerMaskTest, IsPartOfTheLayer)
{
    const auto before = layer->snapshot();
    PostedNotifications posted(layer, {KXLayerMaskDidChangeEnabledStateNotification});
    layer->setMaskEnabled(false);
    layer->setMaskEnabled(false);
    EXPECT_EQ(posted.take().size(), 1);
    EXPECT_EQ(owner.reports,
        QStringList({"step Mask: Off", "state KXLayerMaskDidChangeEnabledStateNotification"}));
    EXPECT_NE(layer->snapshot(), before);

    layer->restore(before);
    EXPECT_EQ(posted.take().size(), 1);
    EXPECT_TRUE(layer->maskEnabled());
    EXPECT_EQ(layer->snapshot(), before);

    const auto copy = std::make_shared<KXLayer>();
    copy->copyProcessorFromLayer(layer);
    EXPECT_TRUE(copy->hasMask());
    copy->resetAll();
    EXPECT_FALSE(copy->hasMask());
}

TEST_F(layerMaskTest, ShowsPreviews)
{
    const auto thumbnail = [this](const std::optional<HWNCropDescription>& crop) {
        return maskPicture(*layer->mask()->state(), crop, {30, 30})->pixels();
    };
    ASSERT_EQ(thumbnail({}).size(), cv::Size(30, 20));
    EXPECT_EQ(thumbnail({}).at<float>(15, 5), 1);
    EXPECT_EQ(thumbnail({}).at<float>(5, 5), 0);

    // In the cropped picture, 200 x 100 around the middle of the canvas.
    HWNCropDescription upright, turned;
    upright.setCropRect({200, 150, 200, 100});
    turned = upright;
    turned.setRotation(M_PI / 2); // the bottom of the canvas lies to the left
    const struct {
        const char* what;
        HWNCropDescription crop;
        float bottomLeft, bottomRight, topLeft, topRight;
    } cases[] = {{"upright", upright, 1, 0, 0, 0}, {"turned", turned, 0, 0, 1, 0}};
    for (const auto& [what, crop, bottomLeft, bottomRight, topLeft, topRight] : cases) {
        owner.crop = crop;
        const cv::Mat small = thumbnail(crop);
        ASSERT_EQ(small.size(), cv::Size(30, 15));
        EXPECT_NEAR(small.at<float>(13, 2), bottomLeft, 1e-3) << what;
        EXPECT_NEAR(small.at<float>(2, 2), topLeft, 1e-3) << what;
        KXImage::Ref region, all;
        layer->obtainMaskPreviewAtRoi({50, 25, 100, 50}, {40, 20},
            [&](const KXImage::Ref& image, const KXImage::Ref& lowRes, QSizeF size, QRectF rect) {
                EXPECT_EQ(size, QSizeF(40, 20));
                EXPECT_EQ(rect, QRectF(50, 25, 100, 50));
                region = image;
                all = lowRes;
            });
        ASSERT_TRUE(processEventsUntil([&] { return all != nullptr; }));
        EXPECT_EQ(all->size(), QSizeF(200, 100));
        const cv::Mat pixels = region->pixels();
        ASSERT_EQ(pixels.size(), cv::Size(40, 20));
        EXPECT_NEAR(pixels.at<float>(18, 2), bottomLeft, 1e-3) << what;
        EXPECT_NEAR(pixels.at<float>(18, 37), bottomRight, 1e-3) << what;
        EXPECT_NEAR(pixels.at<float>(2, 2), topLeft, 1e-3) << what;
        EXPECT_NEAR(pixels.at<float>(2, 37), topRight, 1e-3) << what;
    }
}

TEST_F(layerMaskTest, ShowsAMaskThatIsNotThere)
{
    layer->applyMask(nullptr);
    for (const bool isFilled : {false, true}) {
        std::optional<KXImage::Ref> answer;
        layer->obtainMaskPreviewAtRoi(
            {0, 0, 60, 40}, {6, 4},
            [&](const KXImage::Ref& image, const KXImage::Ref&, QSizeF, QRectF) { answer = image; },
            isFilled);
        ASSERT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        ASSERT_EQ(*answer != nullptr, isFilled);
        EXPECT_EQ(isFilled ? (*answer)->pixels().at<float>(2, 3) : 1, 1);
    }
}
