#include "retouch/exchangedPicture.h"

#include "layers/KXLayer.h"
#include "loadedPicture.h"
#include "picturefiles/KXImageUtils.h"
#include "picturefiles/PictureFile.h"
#include "pictures/converting.h"
#include "pictures/lcms.h"
#include "testScene.h"

#include <OpenImageIO/imageio.h>
#include <exiv2/exiv2.hpp>
#include <opencv2/imgproc.hpp>

// As programs do that know no profiles.
static void writeWithoutProfile(const cv::Mat& pixels, const QString& path)
{
    const auto type = pixels.depth() == CV_32F ? OIIO::TypeDesc::FLOAT : OIIO::TypeDesc::UINT16;
    const auto file = OIIO::ImageOutput::create("tiff");
    ASSERT_TRUE(file->open(path.toStdString(), {pixels.cols, pixels.rows, 3, type})
        && file->write_image(type, pixels.data) && file->close());
}

static void rewrite(const QString& path, const ColorProfile::Ref& profile, int depth)
{
    const cv::Mat pixels
        = convertedPixels(readPictureFile(path)->pixels, ColorProfile::working(), profile, depth);
    ASSERT_EQ(KXImageUtils::writeImage(
                  std::make_shared<KXImage>(pixels, profile), path, "public.tiff", {}, {}),
        "");
}

static ColorProfile::Ref lightOfSRGB()
{
    static constexpr float chromaticities[]{.64f, .33f, .3f, .6f, .15f, .06f, .3127f, .329f};
    return ColorProfile::fromICC(dataOfProfile(makeProfileOfLight(chromaticities).get()));
}

// As cameras keep pictures: the file says how to turn them.
static void layOnSide(const QString& path)
{
    const PictureFile file = *readPictureFile(path);
    const auto lying = KXImage(file.pixels, file.profile).imageByApplyingOrientation(8);
    ASSERT_EQ(KXImageUtils::writeImage(lying, path, "public.tiff", {}, {}), "");
    const auto written = Exiv2::ImageFactory::open(path.toStdString());
    written->readMetadata();
    written->exifData()["Exif.Image.Orientation"] = uint16_t(6);
    written->writeMetadata();
}

// Red on the left, where nothing of it may show.
static void clearLeftHalf(const QString& path)
{
    cv::Mat pixels;
    cv::cvtColor(readPictureFile(path)->pixels, pixels, cv::COLOR_RGB2RGBA);
    pixels.colRange(0, pixels.cols / 2) = cv::Scalar(65535, 0, 0, 0);
    OIIO::ImageSpec layout(pixels.cols, pixels.rows, 4, OIIO::TypeDesc::UINT16);
    layout["oiio:UnassociatedAlpha"] = 1;
    const auto file = OIIO::ImageOutput::create("tiff");
    ASSERT_TRUE(file->open(path.toStdString(), layout)
        && file->write_image(OIIO::TypeDesc::UINT16, pixels.data) && file->close());
}

static cv::Mat rendered(KXImageProcessor& processor, int longestSide = 10000)
{
    cv::Mat pixels;
    processor.render({.longestSide = longestSide, .depth = 16},
        [&](const RenderAnswer& answer) { pixels = answer.image->pixels(); });
    EXPECT_TRUE(processEventsUntil([&] { return !pixels.empty(); }));
    return pixels;
}

TEST(exchangedPicture, ComesBackAsItLooked)
{
    const QTemporaryDir folder;
    const QString photograph = folder.filePath("photograph.tif"), file = folder.filePath("a.tif");
    cv::Mat pixels;
    testScene::exposed(testScene::scene(1), {}, 0).convertTo(pixels, CV_16U, 257);
    ASSERT_EQ(KXImageUtils::writeImage(std::make_shared<KXImage>(pixels, ColorProfile::sRGB()),
                  photograph, "public.tiff", {}, {}),
        "");
    const QSize size(pixels.cols, pixels.rows);

    const struct {
        const char* what;
        int orientation;
        bool isCropped;
        std::function<void(const QString& path)> change;
        int steps = 1; // of 8 bits
    } cases[] = {
        {"unchanged", 1, false, {}},
        {"cropped at an angle, a quarter turn to the right", 6, true, {}},
        {"a quarter turn to the left", 8, false, {}},
        {"mirrored on its side", 7, false, {}},
        {"without its profile", 6, false,
            [](const QString& path) { writeWithoutProfile(readPictureFile(path)->pixels, path); }},
        {"in other colors and 8 bits", 1, false,
            [](const QString& path) { rewrite(path, ColorProfile::withCode(3), 8); }, 2},
        {"as floats of light", 1, false,
            [](const QString& path) { rewrite(path, lightOfSRGB(), 32); }},
        {"transparent in places", 6, true, clearLeftHalf},
        {"lying on its side", 6, false, layOnSide},
    };
    for (const auto& [what, orientation, isCropped, change, steps] : cases) {
        const auto processor = loadedPicture({QUrl::fromLocalFile(photograph)});
        processor->setOrientationSilent(orientation);
        if (isCropped) {
            auto crop = HWNCropDescription::descriptionForImageSize(size);
            crop.setCropRect(QRectF(
                size.width() / 4., size.height() / 4., size.width() / 2., size.height() / 2.));
            crop.setRotation(0.2);
            processor->setCropDescription(crop);
        }
        const cv::Mat before = rendered(*processor);
        ASSERT_TRUE(writeFinishedPicture(processor->snapshot(), file)) << what;
        EXPECT_EQ(readPictureFile(file)->info.size, orientation > 4 ? size.transposed() : size);
        if (change)
            change(file);
        const auto layer = layerWithChangedPicture(file, *processor->snapshot(), {});
        ASSERT_TRUE(layer) << what;
        processor->addLayer(*layer, 1);
        EXPECT_LE(cv::norm(rendered(*processor), before, cv::NORM_INF), 257 * steps) << what;
    }
}

// Light of a scene is reduced in a way of its own.
TEST(exchangedPicture, LooksTheSameInASmallView)
{
    const QTemporaryDir folder;
    const QString photograph = folder.filePath("scene.tif"), file = folder.filePath("a.tif");
    cv::Mat light(160, 240, CV_32FC3);
    for (int x = 0; x < light.cols; ++x)
        light.col(x).setTo(cv::Scalar::all(0.3 + 0.06 * std::sin(x * 2.)));
    writeWithoutProfile(light, photograph);
    const auto processor = loadedPicture({QUrl::fromLocalFile(photograph)});
    const cv::Mat before = rendered(*processor, 200);
    ASSERT_TRUE(writeFinishedPicture(processor->snapshot(), file));
    processor->addLayer(*layerWithChangedPicture(file, *processor->snapshot(), {}), 1);
    EXPECT_LE(cv::norm(rendered(*processor, 200), before, cv::NORM_INF), 257);
}

TEST(exchangedPicture, LeavesNothingWhenItsReadingIsCancelled)
{
    const QTemporaryDir folder;
    const QString photograph = folder.filePath("photograph.tif");
    const QString texture = folder.filePath("texture.tif");
    writeWithoutProfile(cv::Mat(100, 200, CV_16UC3, cv::Scalar::all(9)), photograph);
    const auto processor = loadedPicture({QUrl::fromLocalFile(photograph)});
    std::stop_source stop;
    stop.request_stop();
    const auto layer
        = layerWithChangedPicture(photograph, *processor->snapshot(), texture, stop.get_token());
    EXPECT_FALSE(layer);
    EXPECT_FALSE(QFile::exists(texture));
}
