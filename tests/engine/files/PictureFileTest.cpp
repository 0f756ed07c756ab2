#include "files/PictureFile.h"

#include <QTemporaryDir>

#include <OpenImageIO/imageio.h>
#include <exiv2/exiv2.hpp>
#include <gtest/gtest.h>

using OIIO::ImageOutput, OIIO::ImageSpec, OIIO::TypeDesc;

static constexpr int width = 48, height = 32;
static const std::array<float, 4> left{0.8f, 0.2f, 0.4f, 0.5f}, right{0.2f, 0.6f, 0.4f, 0.75f};

struct Written {
    const char* name;
    const char* format;
    TypeDesc type;
    int channels;
    bool isMultiplied = false;
};

static QString write(const QTemporaryDir& folder, const Written& file, const QByteArray& icc = {})
{
    std::vector<float> values;
    for (int pixel = 0; pixel < width * height; ++pixel) {
        const auto& color = pixel % width < width / 2 ? left : right;
        const float share = file.isMultiplied ? color[3] : 1;
        for (int channel = 0; channel < file.channels; ++channel) {
            const bool isAlpha = channel == 3 || (file.channels == 2 && channel == 1);
            values.push_back(isAlpha ? color[3] : color[channel] * share);
        }
    }
    const QString path = folder.filePath(file.name);
    ImageSpec spec(width, height, file.channels, file.type);
    spec.attribute("oiio:UnassociatedAlpha", file.isMultiplied ? 0 : 1);
    spec.attribute("compression", "jpeg:95");
    if (!icc.isEmpty())
        spec.attribute("ICCProfile", TypeDesc(TypeDesc::UINT8, icc.size()), icc.data());
    const auto output = ImageOutput::create(file.format);
    EXPECT_TRUE(output && output->open(path.toStdString(), spec)
        && output->write_image(TypeDesc::FLOAT, values.data()) && output->close())
        << file.name;
    return path;
}

static std::array<float, 4> colorAt(const cv::Mat& pixels, int x)
{
    cv::Mat values;
    const double largest = pixels.depth() == CV_8U ? 255 : pixels.depth() == CV_16U ? 65535 : 1;
    pixels.convertTo(values, CV_32F, 1 / largest);
    std::array<float, 4> color{0, 0, 0, 1};
    std::copy_n(
        values.ptr<float>(height / 2) + x * values.channels(), values.channels(), color.begin());
    return color;
}

TEST(PictureFile, ReadsEveryFormatAtItsDepth)
{
    const QTemporaryDir folder;
    const struct {
        Written file;
        int type;
        float tolerance;
        bool isSceneLight = false;
    } cases[] = {
        {{"a.jpg", "jpeg", TypeDesc::UINT8, 3}, CV_8UC3, 0.03f},
        {{"grey.jpg", "jpeg", TypeDesc::UINT8, 1}, CV_8UC3, 0.03f},
        {{"a.png", "png", TypeDesc::UINT8, 3}, CV_8UC3, 0.002f},
        {{"deep.png", "png", TypeDesc::UINT16, 4}, CV_16UC4, 1e-4f},
        {{"grey.png", "png", TypeDesc::UINT16, 1}, CV_16UC3, 1e-4f},
        {{"greyalpha.png", "png", TypeDesc::UINT8, 2}, CV_8UC4, 0.002f},
        {{"a.tif", "tiff", TypeDesc::UINT8, 4}, CV_8UC4, 0.002f},
        {{"multiplied.tif", "tiff", TypeDesc::UINT16, 4, true}, CV_16UC4, 1e-4f},
        {{"light.tif", "tiff", TypeDesc::FLOAT, 3}, CV_32FC3, 1e-6f, true},
        {{"a.exr", "openexr", TypeDesc::HALF, 4, true}, CV_32FC4, 1e-3f, true},
        {{"a.hdr", "hdr", TypeDesc::FLOAT, 3}, CV_32FC3, 5e-3f, true},
        {{"a.jp2", "jpeg2000", TypeDesc::UINT16, 3}, CV_16UC3, 1e-4f},
        {{"a.j2k", "jpeg2000", TypeDesc::UINT8, 3}, CV_8UC3, 0.002f},
        {{"a.heic", "heif", TypeDesc::UINT8, 3}, CV_8UC3, 0.05f},
        {{"a.webp", "webp", TypeDesc::UINT8, 3}, CV_8UC3, 0.05f},
        {{"a.bmp", "bmp", TypeDesc::UINT8, 3}, CV_8UC3, 0.002f},
        {{"a.gif", "gif", TypeDesc::UINT8, 3}, CV_8UC3, 0.01f},
        {{"a.tga", "targa", TypeDesc::UINT8, 4}, CV_8UC4, 0.002f},
    };
    for (const auto& [file, type, tolerance, isSceneLight] : cases) {
        SCOPED_TRACE(file.name);
        const auto picture = readPictureFile(write(folder, file));
        ASSERT_TRUE(picture) << picture.error().text.toStdString();
        EXPECT_EQ(picture->info.size, QSize(width, height));
        ASSERT_EQ(picture->pixels.type(), type);
        EXPECT_EQ(picture->info.isSceneLight, isSceneLight);
        EXPECT_EQ(picture->profile, isSceneLight ? nullptr : ColorProfile::sRGB());
        for (const int x : {5, width - 5}) {
            auto expected = x == 5 ? left : right;
            if (file.channels < 3)
                expected[1] = expected[2] = expected[0];
            if (file.channels % 2 == 1)
                expected[3] = 1;
            for (int channel = 0; channel < 4; ++channel)
                EXPECT_NEAR(colorAt(picture->pixels, x)[channel], expected[channel], tolerance)
                    << x << ' ' << channel;
        }
    }
}

// A file that lost something must not open as a picture with something missing.
TEST(PictureFile, ReadsDamagedFilesWholeOrNotAtAll)
{
    const QTemporaryDir folder;
    const Written files[] = {
        {"a.jpg", "jpeg", TypeDesc::UINT8, 3},
        {"a.png", "png", TypeDesc::UINT8, 3},
        {"a.tif", "tiff", TypeDesc::UINT16, 4},
        {"a.exr", "openexr", TypeDesc::HALF, 3},
        {"a.hdr", "hdr", TypeDesc::FLOAT, 3},
        {"a.jp2", "jpeg2000", TypeDesc::UINT8, 3},
        {"a.heic", "heif", TypeDesc::UINT8, 3},
        {"a.webp", "webp", TypeDesc::UINT8, 3},
        {"a.bmp", "bmp", TypeDesc::UINT8, 3},
        {"a.gif", "gif", TypeDesc::UINT8, 3},
        {"a.tga", "targa", TypeDesc::UINT8, 3},
    };
    const QString path = folder.filePath("damaged");
    const auto readBytes = [&](const QByteArray& bytes) {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(bytes) == bytes.size());
        file.close();
        return readPictureFile(path);
    };
    std::mt19937 random(1);
    for (const Written& file : files) {
        SCOPED_TRACE(file.name);
        QFile whole(write(folder, file));
        ASSERT_TRUE(whole.open(QFile::ReadOnly));
        const QByteArray bytes = whole.readAll();
        const cv::Mat expected = readBytes(bytes)->pixels;
        for (int part = 0; part < 40; ++part) {
            const qsizetype size = bytes.size() * part / 40;
            const auto picture = readBytes(bytes.left(size));
            EXPECT_TRUE(!picture || cv::norm(picture->pixels, expected, cv::NORM_INF) == 0)
                << size << " of " << bytes.size();
            EXPECT_TRUE(picture || !picture.error().text.isEmpty());
        }
        for (int round = 0; round < 60; ++round) {
            QByteArray changed = bytes;
            for (int i = 0; i < 3; ++i)
                changed[random() % (round % 2 ? changed.size() : std::min(changed.size(), 200ll))]
                    = char(random());
            const auto picture = readBytes(changed);
            EXPECT_TRUE(!picture || !picture->pixels.empty());
        }
    }
}
