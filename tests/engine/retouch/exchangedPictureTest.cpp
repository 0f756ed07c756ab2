#include "retouch/exchangedPicture.h"

#include "files/KXImageUtils.h"
#include "files/PictureFile.h"
#include "layers/KXLayer.h"
#include "loadedPicture.h"
#include "pictures/converting.h"
#include "testScene.h"

#include <OpenImageIO/imageio.h>

// What a program that knows no profiles does.
static void dropProfile(const QString& path)
{
    const std::string name = path.toStdString();
    const cv::Mat pixels = readPictureFile(path)->pixels;
    const auto file = OIIO::ImageOutput::create("tiff");
    ASSERT_TRUE(file->open(name, {pixels.cols, pixels.rows, 3, OIIO::TypeDesc::UINT16})
        && file->write_image(OIIO::TypeDesc::UINT16, pixels.data) && file->close());
}

static void rewrite(const QString& path, const ColorProfile::Ref& profile, int depth)
{
    const cv::Mat pixels
        = convertedPixels(readPictureFile(path)->pixels, ColorProfile::working(), profile, depth);
    ASSERT_EQ(KXImageUtils::writeImage(
                  std::make_shared<KXImage>(pixels, profile), path, "public.tiff", {}, {}),
        "");
}

static cv::Mat rendered(KXImageProcessor& processor)
{
    cv::Mat pixels;
    processor.render(
        {.depth = 16}, [&](const RenderAnswer& answer) { pixels = answer.image->pixels(); });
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
        {"without its profile", 6, false, dropProfile},
        {"in other colors and 8 bits", 1, false,
            [](const QString& path) { rewrite(path, ColorProfile::withCode(3), 8); }, 2},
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
