#include "layers/KXMask.h"
#include "pictures/KXImage.h"

#include "TestOwner.h"

#include <opencv2/imgproc.hpp>

#include <deque>

namespace {
// Answers when the test wants it.
class RenderingOwner : public TestOwner {
public:
    struct Request {
        QRectF region;
        QSizeF size;
        std::function<void(std::shared_ptr<KXImage>)> answer;
    };
    std::deque<Request> requests;

    void renderPatch(QRectF region, QSizeF size, bool,
        std::function<void(std::shared_ptr<KXImage>)> answer) override
    {
        requests.push_back({region, size, std::move(answer)});
    }
    void answer()
    {
        const Request request = requests.front();
        requests.pop_front();
        const QSize size = request.size.toSize();
        request.answer(std::make_shared<KXImage>(
            cv::Mat(size.height(), size.width(), CV_32FC3), ColorProfile::working()));
    }
};
}

// The middle of a picture of 600 x 400 pixels, turned by an angle.
static HWNCropDescription crop(double rotation)
{
    HWNCropDescription description = HWNCropDescription::descriptionForImageSize({600, 400});
    description.setCropRect({150, 100, 300, 200});
    description.setRotation(rotation);
    return description;
}

static float shownAt(KXImage& image, QPointF place) // origin bottom left
{
    const int row = image.imageHeight() - 1 - int(place.y());
    return image.floatImageData()[row * image.imageWidth() + int(place.x())];
}

TEST(MaskPatches, ShowWhatADabChanges)
{
    RenderingOwner owner;
    owner.crop = crop(0);
    const auto layer = std::make_shared<KXLayer>();
    layer->setOwner(&owner);
    const auto mask = std::make_shared<KXMask>(MaskState(), layer.get());

    std::vector<QRectF> patches;
    mask->setRoi({0, 0, 300, 200});
    mask->setSize({150, 100});
    mask->setUpdatePreviewCallback(
        [&](const std::shared_ptr<KXImage>& image, QSizeF size, QRectF region, QRectF changed) {
            EXPECT_EQ(image->size(), changed.size());
            EXPECT_EQ(size, QSizeF(150, 100));
            EXPECT_EQ(region, QRectF(0, 0, 300, 200));
            patches.push_back(changed);
        });
    // 20 pixels around a place to the lower left of the center.
    const auto dab = [&](double x) { mask->updateAtRelativePoint({x, 0.4}, 0.05, 100, 0); };
    mask->beginStrokeUpdatePreview(false);
    dab(0.4);
    ASSERT_EQ(owner.requests.size(), 1);
    EXPECT_EQ(owner.requests[0].size, QSizeF(150, 100)) << "a new mask hides the rest of the layer";
    owner.answer();
    patches.clear();

    mask->beginStrokeUpdatePreview(false);
    dab(0.4);
    ASSERT_EQ(owner.requests.size(), 1);
    const QRectF expected(34, 19, 22, 22); // of half the size
    EXPECT_EQ(owner.requests[0].region, QRectF(68, 38, 44, 44));
    EXPECT_EQ(owner.requests[0].size, QSizeF(22, 22));

    dab(0.5);
    dab(0.6);
    EXPECT_EQ(owner.requests.size(), 1) << "one at a time";
    owner.answer();
    EXPECT_EQ(patches, std::vector{expected});
    ASSERT_EQ(owner.requests.size(), 1) << "both dabs in one";
    EXPECT_EQ(owner.requests[0].size, QSizeF(82, 22));

    mask->setUpdatePreviewCallback({});
    owner.answer();
    EXPECT_EQ(patches.size(), 1);
    EXPECT_TRUE(owner.requests.empty());

    mask->setUpdatePreviewCallback([](auto...) {});
    ASSERT_EQ(owner.requests.size(), 1);
    EXPECT_EQ(owner.requests[0].size, QSizeF(82, 22)) << "all of the stroke, for another picture";
}

TEST(MaskPreview, TurnsWithTheCrop)
{
    // A spot of 20 pixels to the right of the center, and the crop turned about that.
    cv::Mat plane(400, 600, CV_16UC1, cv::Scalar(0));
    plane(cv::Rect(390, 190, 20, 20)).setTo(65535);
    MaskState mask;
    mask.pixels = MaskPixels::fromPlane(plane);
    PictureState picture;
    picture.canvasSize = {600, 400};

    for (const double rotation : {0., 0.5, -0.5}) {
        picture.crop = crop(rotation);
        const QPointF spot = picture.crop->appropriateAffineTransform().map(QPointF(400, 200));
        for (const double scale : {1., 0.25, 2.}) {
            const ShownRegion shown{{50, 0, 250, 200}, QSizeF(250, 200) * scale};
            const auto image = maskPreview(mask, shown, picture);
            const QPointF place = (spot - QPointF(50, 0)) * scale;
            EXPECT_GT(shownAt(*image, place), 0.9) << rotation << ' ' << scale;
            EXPECT_LT(shownAt(*image, place + QPointF(18, 0) * scale), 0.1)
                << rotation << ' ' << scale;
            EXPECT_LT(shownAt(*image, place - QPointF(0, 18) * scale), 0.1)
                << rotation << ' ' << scale;
        }
    }
}

// The thumbnail shows as much of it as there is, however thin.
TEST(MaskPreview, ShowsAThinStrokeInAThumbnail)
{
    cv::Mat plane(4000, 6000, CV_16UC1, cv::Scalar(0));
    cv::line(plane, {500, 500}, {5500, 3500}, cv::Scalar(65535), 9);
    MaskState mask;
    mask.pixels = MaskPixels::fromPlane(plane);
    PictureState picture;
    picture.canvasSize = {6000, 4000};
    for (const double feather : {0., 100., 400.}) {
        mask.feather = feather;
        const cv::Mat shown = maskPreview(mask, {{0, 0, 6000, 4000}, {45, 30}}, picture)->pixels();
        EXPECT_NEAR(cv::mean(shown)[0] / (cv::mean(plane)[0] / 65535), 1, 0.05) << feather;
        EXPECT_GT(shown.at<float>(15, 22), 0.02) << feather;
    }
}
