#include "export/KXExportHelper.h"

#include "rendering/Renderer.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(KXExportHelper, FitsThePictureIntoTheWantedSize)
{
    const struct {
        QSizeF size, constraint;
        int resizeType;
        QSize expected;
        bool doNotEnlarge = false;
    } cases[] = {
        {{6000.7, 4000.2}, {50, 50}, 0, {6000, 4000}}, {{6000, 4000}, {50, 50}, 7, {6000, 4000}},
        {{6000, 4000}, {0, 2000}, 1, {2000, 1333}}, {{4000, 6000}, {0, 2000}, 1, {1333, 2000}},
        {{6000, 4000}, {0, 2000}, 2, {3000, 2000}},
        {{6000, 4000}, {0, 12000}, 2, {15000, 10000}}, // the longer side is the largest there is
        {{1000, 1000}, {0, 500}, 2, {500, 500}}, {{6000, 4000}, {1920, 1080}, 3, {1620, 1080}},
        {{4000, 6000}, {1920, 1080}, 3, {1080, 1620}}, // the box turns with the picture
        {{6000, 4000}, {100, 100}, 3, {100, 66}}, {{6000, 4000}, {0, 10}, 1, {50, 33}},
        {{1000, 800}, {0, 2000}, 1, {2000, 1600}}, {{1000, 800}, {0, 2000}, 1, {1000, 800}, true},
        {{15000, 60}, {0, 50}, 1, {50, 1}}, // a panorama keeps some height
    };
    for (const auto& [size, constraint, resizeType, expected, doNotEnlarge] : cases)
        EXPECT_EQ(
            KXExportHelper::imageSizeFromOriginalSize(size, constraint, resizeType, doNotEnlarge),
            expected)
            << resizeType << " for " << size.width() << 'x' << size.height();
}

TEST(KXExportHelper, AFailureLeavesTheEarlierFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("earlier.psd");
    QFile earlier(path);
    ASSERT_TRUE(earlier.open(QFile::WriteOnly) && earlier.write("earlier") > 0);
    earlier.close();
    const auto image = std::make_shared<KXImage>(
        cv::Mat(30, 40, CV_8UC3, cv::Scalar(9, 9, 9)), ColorProfile::sRGB());
    const auto save = [&](const QString& type, const QString& source, std::stop_token stop = {}) {
        return KXExportHelper::saveImage(image, path, type, {}, source, stop);
    };

    std::stop_source cancelled;
    cancelled.request_stop();
    EXPECT_EQ(save("public.tiff", {}, cancelled.get_token()).error().text, renderWasCancelled);
    EXPECT_FALSE(save("public.data", {}));
    EXPECT_FALSE(save("com.adobe.photoshop-image", "/no/photograph.jpg")) << "no metadata";
    EXPECT_FALSE(KXExportHelper::saveImage(image, folder.path(), "public.png", {}, {}));
    ASSERT_TRUE(earlier.open(QFile::ReadOnly));
    EXPECT_EQ(earlier.readAll(), "earlier");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
        QStringList{"earlier.psd"});
}
