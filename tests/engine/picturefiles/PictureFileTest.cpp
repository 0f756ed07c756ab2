#include "picturefiles/PictureFile.h"
#include "PretendedMemory.h"
#include "measuredProfile.h"
#include "negative.h"
#include "picturefiles/libjpeg.h"
#include "pictures/lcms.h"
#include "tiffBytes.h"

#include <QTemporaryDir>
#include <random>

#include <OpenImageIO/imageio.h>
#include <exiv2/exiv2.hpp>
#include <gtest/gtest.h>

#include <sys/resource.h>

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
    ImageSpec layout(width, height, file.channels, file.type);
    layout.attribute("oiio:UnassociatedAlpha", file.isMultiplied ? 0 : 1);
    layout.attribute("compression", "jpeg:95");
    if (!icc.isEmpty())
        layout.attribute("ICCProfile", TypeDesc(TypeDesc::UINT8, icc.size()), icc.data());
    const auto output = ImageOutput::create(file.format);
    EXPECT_TRUE(output && output->open(path.toStdString(), layout)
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
    std::copy_n(values.ptr<float>(pixels.rows / 2) + x * values.channels(), values.channels(),
        color.begin());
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

static QByteArray bytesOf(const QString& path)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::ReadOnly));
    return file.readAll();
}

static Result<PictureFile> readBytes(const QTemporaryDir& folder, const QByteArray& bytes)
{
    QFile file(folder.filePath("bytes.jpg")); // the name doesn't matter
    file.remove(); // overwriting one waits for the disk
    EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(bytes) == bytes.size());
    file.close();
    return readPictureFile(file.fileName());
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
    std::mt19937 random(1);
    for (const Written& file : files) {
        SCOPED_TRACE(file.name);
        const QByteArray bytes = bytesOf(write(folder, file));
        const cv::Mat expected = readBytes(folder, bytes)->pixels;
        for (int part = 0; part < 25; ++part) {
            const qsizetype size = bytes.size() * part / 25;
            const auto picture = readBytes(folder, bytes.left(size));
            EXPECT_TRUE(!picture || cv::norm(picture->pixels, expected, cv::NORM_INF) == 0)
                << size << " of " << bytes.size();
            EXPECT_TRUE(picture || !picture.error().text.isEmpty());
        }
        for (int round = 0; round < 40; ++round) {
            QByteArray changed = bytes;
            for (int i = 0; i < 3; ++i)
                changed[random() % (round % 2 ? changed.size() : std::min(changed.size(), 200ll))]
                    = char(random());
            const auto picture = readBytes(folder, changed);
            EXPECT_TRUE(!picture || !picture->pixels.empty());
        }
    }
}

// A TIFF file of two pixels.
static QByteArray tiff(int meaning, int channels, const QByteArray& pixels, TiffEntries more = {})
{
    using T = TiffEntry;
    const double bits = pixels.size() * 4 / channels;
    more.merge(TiffEntries{{256, {T::Number, {2}}}, {257, {T::Number, {1}}},
        {258, {T::Word, std::vector<double>(channels, bits)}}, {259, {T::Word, {1}}},
        {262, {T::Word, {double(meaning)}}}, {277, {T::Word, {double(channels)}}},
        {278, {T::Number, {1}}}});
    return tiffBytes(more, pixels);
}

static TiffEntry profileEntry(const QByteArray& icc)
{
    TiffEntry entry{TiffEntry::Byte, {}};
    for (const char byte : icc)
        entry.values.push_back(uchar(byte));
    return entry;
}

static QByteArray iccOf(cmsHPROFILE profile) { return dataOfProfile(ProfileHandle(profile).get()); }

static QByteArray lightProfile() // of Rec. 2020
{
    constexpr float xy[] = {0.708f, 0.292f, 0.170f, 0.797f, 0.131f, 0.046f, 0.3127f, 0.3290f};
    return dataOfProfile(makeProfileOfLight(xy).get());
}

static QByteArray inkJpeg()
{
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    uchar* data = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = 2;
    jpeg.image_height = 1;
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_CMYK;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 100, true);
    jpeg.write_Adobe_marker = true;
    jpeg_start_compress(&jpeg, true);
    uchar remaining[] = {0, 255, 255, 255, 0, 255, 255, 255};
    JSAMPROW row = remaining;
    jpeg_write_scanlines(&jpeg, &row, 1);
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    const QByteArray result(reinterpret_cast<const char*>(data), int(size));
    free(data);
    return result;
}

// A Photoshop file of two pixels, one channel after the other.
static QByteArray photoshop(int mode, const QByteArray& pixels, const QByteArray& palette = {},
    const QByteArray& layers = {})
{
    QByteArray bytes("8BPS\0\1\0\0\0\0\0\0", 12);
    QDataStream stream(&bytes, QIODevice::Append);
    stream << quint16(pixels.size() / 2) << quint32(1) << quint32(2) << quint16(8) << quint16(mode);
    for (const QByteArray& section : {palette, QByteArray(), layers}) {
        stream << quint32(section.size());
        stream.writeRawData(section.constData(), int(section.size()));
    }
    stream << quint16(0); // not compressed
    return bytes + pixels;
}

TEST(PictureFile, UnderstandsColorsOfAllKinds)
{
    const QTemporaryDir folder;
    const QByteArray cyan("\xff\0\0\0\xff\0\0\0", 8), red("\xff\0\0\xff\0\0", 6);
    const float light[] = {4, 0, 0, 4, 0, 0};
    const QByteArray floats(reinterpret_cast<const char*>(light), sizeof light);
    const TiffEntry isFloat{TiffEntry::Word, {3, 3, 3}};
    TiffEntry palette{TiffEntry::Word, std::vector<double>(768)};
    palette.values[7] = 65535; // red

    const CurveHandle curve(cmsBuildGamma(nullptr, 2));
    const QByteArray grey = iccOf(cmsCreateGrayProfile(cmsD50_xyY(), curve.get()));
    const auto display = ColorProfile::withCode(4), sRGB = ColorProfile::sRGB();
    const struct {
        const char* what;
        QByteArray bytes;
        ColorProfile::Ref profile;
        std::array<float, 4> color; // of the first pixel
    } cases[] = {
        {"ink", tiff(5, 4, cyan), sRGB, {0, 1, 1, 1}},
        {"ink that tells the paper", inkJpeg(), sRGB, {0, 1, 1, 1}},
        {"ink of Photoshop", photoshop(4, QByteArray("\0\0\xff\xff\xff\xff\xff\xff", 8)), sRGB,
            {0, 1, 1, 1}},
        {"layers of an unknown kind",
            photoshop(3, "\xff\xff\xff\xff\xff\xff\x80\x80", {},
                QByteArray("\0\0\0\x08\xff\xff????????", 14)),
            sRGB, {1, 1, 1, 0.5f}},
        {"a palette", tiff(3, 1, "\7\7", {{320, palette}}), sRGB, {1, 0, 0, 1}},
        {"white is zero", tiff(0, 1, QByteArray("\0\0", 2)), sRGB, {1, 1, 1, 1}},
        {"a wide display", tiff(2, 3, red, {{34675, profileEntry(display->icc())}}), display,
            {1, 0, 0, 1}},
        {"a wide display in a PNG file",
            bytesOf(write(folder, {"wide.png", "png", TypeDesc::UINT8, 3}, display->icc())),
            display, {left[0], left[1], left[2], 1}},
        {"a profile for grey only", tiff(2, 3, red, {{34675, profileEntry(grey)}}), sRGB,
            {1, 0, 0, 1}},
        {"a scanner that only reads",
            tiff(2, 3, "\x80\x80\x80\x80\x80\x80", {{34675, profileEntry(measuredProfile(false))}}),
            ColorProfile::working(), {0.504f, 0.504f, 0.504f, 1}},
        {"a damaged profile", tiff(2, 3, red, {{34675, {TiffEntry::Byte, {1, 2, 3, 4, 5}}}}), sRGB,
            {1, 0, 0, 1}},
        {"light", tiff(2, 3, floats, {{339, isFloat}}), nullptr, {4, 0, 0, 1}},
        {"light with a profile",
            tiff(2, 3, floats, {{339, isFloat}, {34675, profileEntry(lightProfile())}}), nullptr,
            {4, 0, 0, 1}},
        {"display values in floats",
            tiff(2, 3, floats,
                {{339, isFloat}, {34675, profileEntry(iccOf(cmsCreate_sRGBProfile()))}}),
            sRGB, {4, 0, 0, 1}},
        {"black and white, as nothing is said",
            tiffBytes({{256, {TiffEntry::Number, {2}}}, {257, {TiffEntry::Number, {1}}},
                          {262, {TiffEntry::Word, {1}}}, {278, {TiffEntry::Number, {1}}}},
                "\x80"),
            sRGB, {1, 1, 1, 1}},
    };
    for (const auto& [what, bytes, profile, color] : cases) {
        SCOPED_TRACE(what);
        const auto picture = readBytes(folder, bytes);
        ASSERT_TRUE(picture) << picture.error().text.toStdString();
        EXPECT_EQ(picture->profile, profile);
        EXPECT_EQ(picture->info.isSceneLight, !profile);
        for (int channel = 0; channel < 4; ++channel)
            EXPECT_NEAR(colorAt(picture->pixels, 0)[channel], color[channel], 0.01) << channel;
    }
    EXPECT_NEAR(readBytes(folder, cases[11].bytes)->info.workingFromCamera.m[0][0], 0.6274, 1e-4);
    EXPECT_NEAR(readBytes(folder, cases[12].bytes)->info.workingFromCamera.m[0][0], 1, 1e-4);
}

// The library that reads these files trusts some of their numbers: a wrong one ended the program.
TEST(PictureFile, OutlivesEveryDamagedByte)
{
    const QTemporaryDir folder;
    const QByteArray palette(768, '\x80'), layers("\0\0\0\x08\0\1????????", 14);
    const QByteArray targa("\0\1\1\0\0\2\0\x18\0\0\0\0\2\0\1\0\x08\0abcdef\0\1", 26);
    const TiffEntry profile = profileEntry(iccOf(cmsCreate_sRGBProfile()));
    const struct {
        const char* what;
        QByteArray bytes;
        int start = 0, end = 50;
    } cases[] = {
        {"colors", photoshop(3, "abcdef")},
        {"ink", photoshop(4, "abcdefgh")},
        {"grey with layers", photoshop(1, "ab", {}, layers)},
        {"a palette", photoshop(2, "ab", palette)},
        {"another palette", targa, 0, 18},
        {"a profile", tiff(2, 3, "abcdef", {{34675, profile}}), 128, 600},
        {"a width", tiff(2, 3, "abcdef"), 24, 28},
        {"packed pixels", bytesOf(write(folder, {"a.bmp", "bmp", TypeDesc::UINT8, 3})), 28, 32},
    };
    for (const auto& [what, bytes, start, end] : cases) {
        EXPECT_TRUE(readBytes(folder, bytes)) << what;
        for (int place = start; place < std::min(end, int(bytes.size())); ++place)
            for (const int byte : {0, 1, 3, 24, 128, 255}) {
                QByteArray damaged = bytes;
                damaged[place] = char(byte);
                const auto picture = readBytes(folder, damaged);
                EXPECT_TRUE(!picture || !picture->pixels.empty()) << what << ' ' << place;
            }
    }
}

// Libraries make room for what a few bytes claim, which took minutes and filled the memory.
TEST(PictureFile, RefusesAtOnceWhatClaimsMoreThanTheFileHolds)
{
    const QTemporaryDir folder;
    const struct {
        const char* what;
        Written file;
        QByteArray mark; // in front of the claim
        QByteArray claim;
    } cases[] = {
        {"a text of 2 GB", {"a.exr", "openexr", TypeDesc::HALF, 3}, QByteArray("\0string\0", 8),
            "\xff\xff\xff\x7f"},
        {"many tiles", {"a.j2k", "jpeg2000", TypeDesc::UINT8, 3},
            QByteArray("\xff\x51\0\x2f\0\0", 6), QByteArray("\0\x0e\xa6\0", 4)},
        {"a million rows", {"a.bmp", "bmp", TypeDesc::UINT8, 3},
            QByteArray("\x28\0\0\0\x30\0\0\0", 8), QByteArray("\0\0\x10\0", 4)},
        {"a million packed rows", {"a.bmp", "bmp", TypeDesc::UINT8, 3},
            QByteArray("\x28\0\0\0\x30\0\0\0", 8), QByteArray("\0\0\x10\0\1\0\x08\0\1\0\0\0", 12)},
        {"a chunk of 2 GB", {"a.png", "png", TypeDesc::UINT8, 3}, "\xdb\xb6\x6c\x4b",
            "\x7f\xff\xff\xff"
            "iTXt"},
    };
    for (const auto& [what, file, mark, claim] : cases) {
        QByteArray bytes = bytesOf(write(folder, file));
        const qsizetype place = bytes.indexOf(mark);
        ASSERT_GE(place, 0) << what;
        bytes.replace(place + mark.size(), claim.size(), claim);
        const auto picture = readBytes(folder, bytes);
        ASSERT_FALSE(picture) << what;
        EXPECT_TRUE(picture.error().text.contains("missing")) << picture.error().text.toStdString();
    }
}

TEST(PictureFile, TellsWhyAFileCannotBeRead)
{
    const QTemporaryDir folder;
    using T = TiffEntry;
    const QByteArray huge
        = tiff(2, 3, "abcdef", {{256, {T::Number, {2e9}}}, {257, {T::Number, {2e9}}}});
    std::set<QString> reasons;
    for (const QByteArray& bytes :
        {QByteArray(), QByteArray("plain text"), huge, QByteArray("\x89PNG\r\n\x1a\n")}) {
        const auto picture = readBytes(folder, bytes);
        ASSERT_FALSE(picture);
        reasons.insert(picture.error().text);
    }
    reasons.insert(readPictureFile(folder.filePath("missing")).error().text);
    EXPECT_EQ(reasons.size(), 5u);
    EXPECT_FALSE(reasons.count(QString()));

    std::stop_source stop;
    stop.request_stop();
    for (const Written& file :
        {Written{"a.jpg", "jpeg", TypeDesc::UINT8, 3}, Written{"a.png", "png", TypeDesc::UINT8, 3},
            Written{"a.tif", "tiff", TypeDesc::UINT8, 3}})
        EXPECT_EQ(
            readPictureFile(write(folder, file), 0, stop.get_token()).error().text, "cancelled");
}

TEST(PictureFile, TellsThatTheMemoryDoesNotSuffice)
{
    const QTemporaryDir folder;
    QByteArray large = photoshop(3, "abcdef");
    large[16] = large[20] = 40; // 10 000 rows and columns or more
    const QString damaged = readBytes(folder, large).error().text;

    rlimit free;
    getrlimit(RLIMIT_AS, &free);
    const rlim_t pages = bytesOf("/proc/self/statm").split(' ')[0].toULongLong();
    const rlimit full{pages * rlim_t(sysconf(_SC_PAGESIZE)) + (100 << 20), free.rlim_max};
    setrlimit(RLIMIT_AS, &full);
    const auto picture = readBytes(folder, large);
    setrlimit(RLIMIT_AS, &free);
    ASSERT_FALSE(picture);
    EXPECT_TRUE(damaged.contains("damaged")) << damaged.toStdString();
    EXPECT_TRUE(picture.error().text.contains("memory")) << picture.error().text.toStdString();
}

TEST(PictureFile, AsksForTheRoomOfAllThatBecomesOfIt)
{
    const QTemporaryDir folder;
    const auto isTooLarge = [](const Result<PictureFile>& picture) {
        return !picture && picture.error().text.contains("memory");
    };
    for (const char* format :
        {"jpeg", "png", "tiff", "openexr", "hdr", "jpeg2000", "heif", "webp"}) {
        const QString path = write(folder, {"a.jp2", format, TypeDesc::UINT8, 3});
        const PretendedMemory system(width * height * 4);
        EXPECT_TRUE(isTooLarge(readPictureFile(path))) << format;
    }
    const QByteArray numbers(64 * 64 * 2, '\x10');
    const QByteArray camera = tiffBytes(negative::entries(64, 64), numbers);
    EXPECT_TRUE(readBytes(folder, camera));
    const PretendedMemory system(64 * 64 * 7);
    EXPECT_TRUE(isTooLarge(readBytes(folder, camera)));

    // A few bytes claim many grey pixels, which have three colors later on.
    using T = TiffEntry;
    const QByteArray grey = tiffBytes({{256, {T::Number, {4000}}}, {257, {T::Number, {4000}}},
                                          {258, {T::Word, {8}}}, {262, {T::Word, {1}}}},
        "abcdef");
    for (const auto& [megabytes, suffices] : {std::pair{60, false}, {120, true}}) {
        const PretendedMemory larger(megabytes << 20);
        EXPECT_NE(isTooLarge(readBytes(folder, grey)), suffices) << megabytes;
    }
}

TEST(PictureFile, ReadsLessOfAPictureSooner)
{
    const QTemporaryDir folder;
    for (const Written& file : {Written{"a.jpg", "jpeg", TypeDesc::UINT8, 3},
             Written{"a.jp2", "jpeg2000", TypeDesc::UINT8, 3}}) {
        const QString path = write(folder, file);
        for (const auto& [least, longerSide] : {std::pair{48, 48}, {25, 48}, {24, 24}, {7, 12}}) {
            const auto picture = readPictureFile(path, least);
            ASSERT_TRUE(picture);
            EXPECT_EQ(picture->pixels.cols, longerSide) << file.name << ' ' << least;
            EXPECT_EQ(picture->info.size, QSize(width, height));
        }
    }
}
