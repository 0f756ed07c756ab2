#include "picturefiles/finishing.h"

#include "picturefiles/KXImageUtils.h"
#include "picturefiles/PictureFile.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct FinishingTest : testing::Test {
    const QTemporaryDir folder;

    QString write(const QString& name, const char* type, int depth, const QVariantMap& metadata)
    {
        cv::Mat pixels(60, 80, depth == 8 ? CV_8UC3 : CV_16UC3);
        for (int y = 0; y < pixels.rows; ++y)
            pixels.row(y).setTo(cv::Scalar(y, 2 * y, 3 * y));
        const QString path = folder.filePath(name);
        EXPECT_EQ(KXImageUtils::writeImage(std::make_shared<KXImage>(pixels, ColorProfile::sRGB()),
                      path, type, {{"DPIWidth", 300}, {"DPIHeight", 300}}, metadata),
            QString());
        return path;
    }
};

}

TEST_F(FinishingTest, CopiesWhatThePhotographSays)
{
    const QVariantMap exif{{"LensModel", "50 mm"}, {"PixelXDimension", 9999}};
    const QString photograph = write("photograph.jpg", "public.jpeg", 8,
        {{"{TIFF}", QVariantMap{{"Artist", "Ada"}}}, {"{Exif}", exif}});
    const struct {
        const char *name, *type;
    } cases[] = {{"a.psd", "com.adobe.photoshop-image"}, {"a.tiff", "public.tiff"},
        {"a.jpg", "public.jpeg"}, {"a.png", "public.png"}, {"a.jp2", "public.jpeg-2000"}};
    for (const auto& [name, type] : cases) {
        const QString picture = write(name, type, 8, {});
        const auto before = readPictureFile(picture);
        ASSERT_TRUE(copyMetadata(photograph, picture)) << name;
        const QVariantMap properties = KXImageUtils::imagePropertiesAtPath(picture);
        EXPECT_EQ(properties["{TIFF}"].toMap()["Artist"], "Ada") << name;
        EXPECT_EQ(properties["{Exif}"].toMap()["LensModel"], "50 mm") << name;
        EXPECT_EQ(properties["{Exif}"].toMap()["PixelXDimension"], 80) << name;
        EXPECT_EQ(properties["DPIWidth"], 300) << name;
        const auto after = readPictureFile(picture);
        ASSERT_TRUE(after) << name;
        EXPECT_EQ(cv::norm(before->pixels, after->pixels, cv::NORM_INF), 0) << name;
        EXPECT_EQ(before->profile->icc(), after->profile->icc()) << name;
    }
    EXPECT_FALSE(copyMetadata(photograph, folder.filePath("missing.psd")));
}

TEST_F(FinishingTest, CompressesTiffFilesWithoutALoss)
{
    for (const int depth : {8, 16}) {
        const QString path
            = write("a.tiff", "public.tiff", depth, {{"{TIFF}", QVariantMap{{"Artist", "Ada"}}}});
        const auto before = readPictureFile(path);
        const qint64 size = QFileInfo(path).size();
        ASSERT_TRUE(compressTiff(path));
        EXPECT_LT(QFileInfo(path).size(), size / 2);
        const auto after = readPictureFile(path);
        EXPECT_EQ(cv::norm(before->pixels, after->pixels, cv::NORM_INF), 0);
        EXPECT_EQ(before->profile->icc(), after->profile->icc());
        const QVariantMap properties = KXImageUtils::imagePropertiesAtPath(path);
        EXPECT_EQ(properties["{TIFF}"].toMap()["Artist"], "Ada");
        EXPECT_EQ(properties["DPIWidth"], 300);
    }
    const QString other = write("a.jpg", "public.jpeg", 8, {});
    EXPECT_FALSE(compressTiff(other));
}
