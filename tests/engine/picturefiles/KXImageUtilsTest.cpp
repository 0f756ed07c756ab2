#include "picturefiles/KXImageUtils.h"
#include "negative.h"
#include "picturefiles/PictureFile.h"
#include "picturefiles/PictureMetadata.h"

#include <QTemporaryDir>
#include <QtEndian>

#include <OpenImageIO/imageio.h>
#include <csignal>
#include <exiv2/exiv2.hpp>
#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/stat.h>

static constexpr int writtenWidth = 70, writtenHeight = 300; // higher than one strip of a JPEG file

static float testColor(int x, int y, int channel)
{
    return channel == 0 ? float(y) / writtenHeight : channel == 1 ? float(x) / writtenWidth : 0.4f;
}

static KXImage::Ref testImage(int depth, int colorSpace = 1)
{
    cv::Mat pixels(writtenHeight, writtenWidth, CV_32FC3);
    for (int y = 0; y < writtenHeight; ++y)
        for (int x = 0; x < writtenWidth; ++x)
            for (int channel = 0; channel < 3; ++channel)
                pixels.at<cv::Vec3f>(y, x)[channel] = testColor(x, y, channel);
    return KXImage(pixels, ColorProfile::withCode(colorSpace)).converted(0, depth);
}

static QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// A photograph as a camera would write it, lying on its side.
static QString photograph(const QTemporaryDir& folder)
{
    const QString path = folder.filePath("photograph.jpg");
    EXPECT_EQ(KXImageUtils::writeImage(testImage(8), path, "public.jpeg", {}, {}), QString());
    const auto file = Exiv2::ImageFactory::open(path.toStdString());
    file->readMetadata();
    Exiv2::ExifData& exif = file->exifData();
    exif["Exif.Image.Make"] = "Maker";
    exif["Exif.Image.Orientation"] = uint16_t(6);
    exif["Exif.Image.XResolution"] = Exiv2::Rational(300, 1);
    exif["Exif.Image.YResolution"] = Exiv2::Rational(300, 1);
    exif["Exif.Image.ResolutionUnit"] = uint16_t(2);
    exif["Exif.Photo.FNumber"] = Exiv2::Rational(28, 10);
    exif["Exif.Photo.ExposureTime"] = Exiv2::Rational(1, 250);
    exif["Exif.Photo.LensModel"] = "24-70mm";
    exif["Exif.GPSInfo.GPSLatitudeRef"] = "N";
    exif["Exif.GPSInfo.GPSLatitude"] = "52/1 30/1 36/1";
    file->xmpData()["Xmp.dc.source"] = "shelf";
    file->xmpData()["Xmp.tiff.Orientation"] = 6;
    file->xmpData()["Xmp.crs.Exposure2012"] = "+2";
    file->iptcData()["Iptc.Application2.City"] = "Town";
    const QByteArray preview = "preview";
    Exiv2::ExifThumb(exif).setJpegThumbnail(
        reinterpret_cast<const Exiv2::byte*>(preview.data()), preview.size());
    file->writeMetadata();
    return path;
}

TEST(KXImageUtils, TellsWhatAFileHolds)
{
    const QTemporaryDir folder;
    const QString path = photograph(folder);
    EXPECT_TRUE(KXImageUtils::canOpenImageAtURL(QUrl::fromLocalFile(path)));
    EXPECT_EQ(KXImageUtils::sizeForImageWithPath(path), QSizeF(writtenHeight, writtenWidth));
    EXPECT_EQ(KXImageUtils::sizeForImageSource(path, false), QSizeF(writtenWidth, writtenHeight));
    EXPECT_EQ(KXImageUtils::colorDepthAtPath(path), 8);

    const QVariantMap properties = KXImageUtils::imagePropertiesAtPath(path);
    EXPECT_EQ(properties["PixelWidth"], writtenWidth);
    EXPECT_EQ(properties["Orientation"], 6);
    EXPECT_EQ(properties["ColorModel"], "RGB");
    EXPECT_TRUE(properties["ProfileName"].toString().contains("sRGB"));
    EXPECT_EQ(properties["DPIWidth"], 300);
    EXPECT_EQ(properties["{TIFF}"].toMap()["Make"], "Maker");
    EXPECT_EQ(properties["{Exif}"].toMap()["FNumber"], 2.8);
    EXPECT_EQ(properties["{GPS}"].toMap()["Latitude"], 52.51);
    EXPECT_EQ(KXImageUtils::exifDataForImageAtPath(path)["LensModel"], "24-70mm");

    const QString text = folder.filePath("text.jpg");
    QFile file(text);
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("no picture") > 0 && file.flush());
    const QString pipe = folder.filePath("pipe.jpg"); // opening it would never end
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe), 0600), 0);
    for (const QString& unreadable : {text, folder.path(), folder.filePath("missing.jpg"), pipe}) {
        EXPECT_FALSE(KXImageUtils::canOpenImageAtURL(QUrl::fromLocalFile(unreadable)));
        EXPECT_EQ(KXImageUtils::sizeForImageWithPath(unreadable), QSizeF(0, 0));
        EXPECT_TRUE(KXImageUtils::imagePropertiesAtPath(unreadable).isEmpty());
        EXPECT_FALSE(KXImageUtils::thumbCGImageWithPath(unreadable, 50));
    }
}

TEST(KXImageUtils, MakesUprightThumbnails)
{
    const QTemporaryDir folder;
    const auto thumbnail = KXImageUtils::thumbCGImageWithPath(photograph(folder), 100);
    ASSERT_TRUE(thumbnail);
    EXPECT_EQ(thumbnail->size(), QSizeF(100, 23));
    const QImage image = thumbnail->CGImage(); // the dark top of the file is right now
    EXPECT_LT(qRed(image.pixel(98, 11)), 20);
    EXPECT_GT(qRed(image.pixel(1, 11)), 235);
    EXPECT_EQ(KXImageUtils::thumbCGImageWithPath(photograph(folder), 1000)->size(),
        QSizeF(writtenHeight, writtenWidth));
}

// With a JPEG file in a directory of its own, as cameras do it.
static QByteArray withPreview(QByteArray negative, const QByteArray& jpeg)
{
    const auto number
        = [&](auto value, qsizetype place) { qToLittleEndian(value, negative.data() + place); };
    const auto directory = qFromLittleEndian<quint32>(negative.constData() + 4);
    const auto count = qFromLittleEndian<quint16>(negative.constData() + directory);
    const quint32 place = quint32(negative.size() + negative.size() % 2);
    const std::map<quint16, quint32> entries{
        {259, 6}, {513, place + 2 + 3 * 12 + 4}, {514, quint32(jpeg.size())}};
    negative.resize(place + 2 + 3 * 12 + 4, '\0');
    number(place, directory + 2 + 12 * count);
    number(quint16(entries.size()), place);
    qsizetype entry = place + 2;
    for (const auto& [tag, value] : entries) {
        number(tag, entry);
        number(quint16(4), entry + 2);
        number(quint32(1), entry + 4);
        number(value, entry + 8);
        entry += 12;
    }
    return negative + jpeg;
}

TEST(KXImageUtils, TakesThePreviewOfCameraFiles)
{
    constexpr int columns = 96, rows = 64;
    const QTemporaryDir folder;
    std::vector<quint16> numbers;
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x)
            numbers.push_back(negative::number(x, y, {0.2, 0.2, 0.2}));
    const QByteArray pixels(
        reinterpret_cast<const char*>(numbers.data()), qsizetype(numbers.size() * 2));
    const QByteArray camera = tiffBytes(negative::entries(columns, rows), pixels);

    const struct {
        const char* what;
        QSize preview;
        bool isTaken;
    } cases[] = {{"as large as wanted", {90, 60}, true}, {"too small", {30, 20}, false},
        {"with black bars", {60, 60}, false}};
    for (const auto& [what, size, isTaken] : cases) {
        const auto red = std::make_shared<KXImage>(
            cv::Mat(size.height(), size.width(), CV_8UC3, cv::Scalar(250, 0, 0)),
            ColorProfile::sRGB());
        const QString jpeg = folder.filePath("preview.jpg"), path = folder.filePath("a.dng");
        ASSERT_EQ(KXImageUtils::writeImage(red, jpeg, "public.jpeg", {}, {}), QString());
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly)
            && file.write(withPreview(camera, contentOf(jpeg))) > 0 && file.flush());
        EXPECT_EQ(KXImageUtils::sizeForImageWithPath(path), QSizeF(columns, rows));
        EXPECT_EQ(KXImageUtils::colorDepthAtPath(path), 16);

        const auto thumbnail = KXImageUtils::thumbCGImageWithPath(path, 48);
        ASSERT_TRUE(thumbnail) << what;
        EXPECT_EQ(thumbnail->size(), QSizeF(48, 32)) << what;
        const QColor color = thumbnail->CGImage().pixelColor(24, 16);
        EXPECT_EQ(color.red() > 240 && color.green() < 15, isTaken) << what;
        EXPECT_EQ(std::abs(color.red() - color.green()) < 5, !isTaken) << what;
    }
}

struct FileCase {
    const char* what;
    const char* type;
    int imageDepth;
    QVariantMap properties;
    int fileDepth;
    double tolerance;
    int tiffCompression = 0;
};

static const FileCase fileCases[] = {
    {"JPEG", "public.jpeg", 32, {{"Quality", 0.95}}, 8, 0.03},
    {"small JPEG", "public.jpeg", 16, {{"Quality", 0.7}}, 8, 0.08},
    {"PNG", "public.png", 8, {}, 8, 2e-3},
    {"deep PNG", "public.png", 32, {{"Depth", 16}}, 16, 1e-4},
    {"TIFF", "public.tiff", 8, {}, 8, 2e-3, 1},
    {"TIFF, LZW", "public.tiff", 16, {{"{TIFF}", QVariantMap{{"Compression", 5}}}}, 16, 1e-5, 5},
    {"TIFF, ZIP", "PUBLIC.TIFF", 16, {{"Depth", 8}, {"{TIFF}", QVariantMap{{"Compression", 8}}}}, 8,
        3e-3, 8},
    {"TIFF of floats", "public.tiff", 32, {{"{TIFF}", QVariantMap{{"Compression", 8}}}}, 32, 1e-6,
        8},
    {"JPEG 2000", "public.jpeg-2000", 16, {{"Quality", 1}}, 16, 1e-5},
    {"small JPEG 2000", "public.jpeg-2000", 8, {{"Quality", 0.5}}, 8, 0.1},
    {"Photoshop", "com.adobe.photoshop-image", 8, {}, 8, 2e-3},
    {"deep Photoshop", "com.adobe.photoshop-image", 32, {}, 16, 1e-4},
};

TEST(KXImageUtils, WritesPicturesThatReadBackAlike)
{
    const QTemporaryDir folder;
    const QVariantMap metadata = KXImageUtils::metadataWithPath(photograph(folder),
        {{"{TIFF}", QVariantMap{{"Artist", "Somebody"}, {"Software", "Camera"}}},
            {"{Exif}", QVariantMap{{"ExposureBiasValue", -1.5}}}});
    EXPECT_EQ(metadata["Orientation"], 1);
    for (FileCase file : fileCases) {
        SCOPED_TRACE(file.what);
        const QString path = folder.filePath("written");
        file.properties["DPIWidth"] = file.properties["DPIHeight"] = 240;
        ASSERT_EQ(KXImageUtils::writeImage(
                      testImage(file.imageDepth, 2), path, file.type, file.properties, metadata),
            QString());

        const auto read = readPictureFile(path);
        ASSERT_TRUE(read) << read.error().text.toStdString();
        EXPECT_EQ(read->info.size, QSize(writtenWidth, writtenHeight));
        EXPECT_EQ(read->info.orientation, 1);
        EXPECT_EQ(read->info.fNumber, 2.8f);
        EXPECT_EQ(read->profile, ColorProfile::withCode(2));
        EXPECT_EQ(read->pixels.elemSize1() * 8, size_t(file.fileDepth));
        const cv::Mat expected = testImage(32)->pixels(),
                      found = KXImage(read->pixels, read->profile).converted(0, 32)->pixels();
        EXPECT_LT(cv::norm(found, expected, cv::NORM_INF), file.tolerance);

        const QVariantMap properties = KXImageUtils::imagePropertiesAtPath(path);
        EXPECT_NEAR(properties["DPIWidth"].toDouble(), 240, 0.01);
        EXPECT_EQ(properties["{TIFF}"].toMap()["Artist"], "Somebody");
        EXPECT_EQ(properties["{TIFF}"].toMap()["Software"], "Lyrafen");
        EXPECT_EQ(properties["{Exif}"].toMap()["ExposureTime"], 1 / 250.0);
        EXPECT_EQ(properties["{Exif}"].toMap()["ExposureBiasValue"], -1.5);
        EXPECT_EQ(properties["{Exif}"].toMap()["PixelXDimension"], writtenWidth);
        EXPECT_EQ(properties["{GPS}"].toMap()["Latitude"], 52.51);
        if (file.tiffCompression) {
            EXPECT_EQ(properties["{TIFF}"].toMap()["Compression"], file.tiffCompression);
        }

        const auto other = Exiv2::ImageFactory::open(path.toStdString());
        other->readMetadata();
        EXPECT_STREQ(Exiv2::ExifThumbC(other->exifData()).mimeType(), "");
        EXPECT_EQ(other->xmpData()["Xmp.dc.source"].toString(), "shelf");
        EXPECT_EQ(other->xmpData().findKey(Exiv2::XmpKey("Xmp.crs.Exposure2012")),
            other->xmpData().end());
        EXPECT_EQ(other->iptcData()["Iptc.Application2.City"].toString(), "Town");
    }
}

// JPEG files have little room for metadata, and other programs leave long lists.
TEST(KXImageUtils, ALongListCostsNoOtherMetadata)
{
    const QTemporaryDir folder;
    const QString source = photograph(folder), path = folder.filePath("a.jpg");
    const QString large = folder.filePath("large.png");
    ASSERT_EQ(KXImageUtils::writeImage(
                  testImage(8), large, "public.png", {}, KXImageUtils::metadataWithPath(source)),
        QString());
    const auto file = Exiv2::ImageFactory::open(large.toStdString());
    file->readMetadata();
    for (int i = 0; i < 3000; ++i)
        file->xmpData()["Xmp.dc.subject"] = "another one of many words";
    file->writeMetadata();

    ASSERT_EQ(KXImageUtils::writeImage(
                  testImage(8), path, "public.jpeg", {}, KXImageUtils::metadataWithPath(large)),
        QString());
    const Exiv2::XmpData xmp = PictureMetadata::fromFile(path).xmp;
    EXPECT_NE(xmp.findKey(Exiv2::XmpKey("Xmp.dc.source")), xmp.end());
    EXPECT_EQ(xmp.findKey(Exiv2::XmpKey("Xmp.dc.subject")), xmp.end());
}

// Its numbers tell the shape of the pixels and are no dots for each inch.
TEST(KXImageUtils, KeepsAResolutionWithoutUnit)
{
    const QTemporaryDir folder;
    const QString path = photograph(folder);
    const auto file = Exiv2::ImageFactory::open(path.toStdString());
    file->readMetadata();
    file->exifData()["Exif.Image.ResolutionUnit"] = uint16_t(1);
    file->writeMetadata();
    const QVariantMap properties = KXImageUtils::imagePropertiesAtPath(path);
    EXPECT_FALSE(properties.contains("DPIWidth"));
    for (const char* type : {"public.tiff", "public.jpeg"}) {
        const QString copy = folder.filePath("copy");
        ASSERT_EQ(KXImageUtils::writeImage(testImage(8), copy, type, properties,
                      KXImageUtils::metadataWithPath(path, properties)),
            QString());
        EXPECT_FALSE(KXImageUtils::imagePropertiesAtPath(copy).contains("DPIWidth")) << type;
    }
}

TEST(KXImageUtils, WritesOnePageOfPdf)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("page.pdf");
    ASSERT_EQ(KXImageUtils::writeImage(testImage(8, 2), path, "com.adobe.pdf",
                  {{"DPIWidth", 100}, {"DPIHeight", 100}},
                  {{"{Exif}", QVariantMap{{"LensModel", "50 mm"}}}}),
        QString());
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray pdf = file.readAll();
    EXPECT_TRUE(pdf.startsWith("%PDF-"));
    EXPECT_TRUE(pdf.contains("/MediaBox [0 0 50.400 216.000]"));
    EXPECT_TRUE(pdf.contains(ColorProfile::withCode(2)->icc()));
    EXPECT_TRUE(pdf.contains("aux:Lens=\"50 mm\""));
    const qsizetype table = pdf.mid(pdf.lastIndexOf("startxref") + 10).split('\n')[0].toLongLong();
    EXPECT_EQ(pdf.mid(table, 4), "xref");

    const QString jpeg = folder.filePath("picture.jpg");
    QFile picture(jpeg);
    ASSERT_TRUE(picture.open(QFile::WriteOnly)
        && picture.write(pdf.mid(pdf.indexOf("\xff\xd8\xff"))) > 0 && picture.flush());
    EXPECT_EQ(KXImageUtils::sizeForImageWithPath(jpeg), QSizeF(writtenWidth, writtenHeight));
}

// Side by side encoding joins strips, which another decoder has to take for one picture.
TEST(KXImageUtils, JoinsTheStripsOfJpegFiles)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.jpg");
    for (const auto& [columns, rows, type] :
        {std::tuple{1, 1, CV_8UC3}, {17, 129, CV_8UC3}, {1100, 700, CV_8UC3}, {333, 2049, CV_8UC1}})
        for (const double quality : {0.5, 1.}) {
            cv::Mat pixels(rows, columns, type);
            for (int y = 0; y < rows; ++y)
                for (int x = 0; x < columns * pixels.channels(); ++x)
                    pixels.ptr(y)[x] = uchar(128 + 100 * std::sin(x / 100. + y / 40.));
            const auto image = std::make_shared<KXImage>(pixels, ColorProfile::sRGB());
            ASSERT_EQ(
                KXImageUtils::writeImage(image, path, "public.jpeg", {{"Quality", quality}}, {}),
                QString());
            const auto input = OIIO::ImageInput::open(path.toStdString());
            ASSERT_TRUE(input);
            cv::Mat read(rows, columns, type);
            ASSERT_TRUE(
                input->read_image(0, 0, 0, pixels.channels(), OIIO::TypeDesc::UINT8, read.data));
            EXPECT_LT(cv::norm(read, pixels, cv::NORM_INF), quality < 1 ? 16 : 6) << columns;
        }
}

TEST(KXImageUtils, KeepsTheEarlierFileWhenWritingFails)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("picture");
    ASSERT_EQ(KXImageUtils::writeImage(testImage(8), path, "public.png", {}, {}), QString());
    const QByteArray earlier = contentOf(path);

    rlimit free;
    getrlimit(RLIMIT_FSIZE, &free);
    const rlimit full{200, free.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full); // no file can grow any more, as on a full disk
    std::map<std::string, QString> errors;
    for (const FileCase& file : fileCases)
        errors[file.what]
            = KXImageUtils::writeImage(testImage(8), path, file.type, file.properties, {});
    setrlimit(RLIMIT_FSIZE, &free);
    std::signal(SIGXFSZ, handler);

    for (const auto& [what, error] : errors)
        EXPECT_EQ(error, qt_error_string(EFBIG)) << what;
    EXPECT_EQ(contentOf(path), earlier);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
        QStringList("picture"));

    EXPECT_NE(
        KXImageUtils::writeImage(testImage(8), folder.path(), "public.png", {}, {}), QString());
    EXPECT_NE(
        KXImageUtils::writeImage(testImage(8), folder.filePath("no/folder"), "public.png", {}, {}),
        QString());
    EXPECT_NE(KXImageUtils::writeImage(testImage(8), path, "public.unknown", {}, {}), QString());
    EXPECT_NE(KXImageUtils::writeImage(nullptr, path, "public.png", {}, {}), QString());
    EXPECT_EQ(contentOf(path), earlier);
}

TEST(KXImageUtils, TakesTheCameraProfileOutOfDng)
{
    using T = TiffEntry;
    const QTemporaryDir folder;
    const QString negative = folder.filePath("a.dng"), profile = folder.filePath("a.dcp");
    const std::vector<double> matrix{1, 0, 0, 0, 1, 0, 0, 0, 1};
    TiffEntries entries{{256, {T::Number, {2}}}, {257, {T::Number, {1}}}, {258, {T::Word, {8}}},
        {262, {T::Word, {1}}}, {271, tiffText("Maker")}, {50706, {T::Byte, {1, 4, 0, 0}}},
        {50708, tiffText("Maker One")}};
    const auto write = [&](const QByteArray& data) {
        QFile file(negative);
        EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(data) == data.size());
    };
    write(tiffBytes(entries, "ab"));
    EXPECT_FALSE(KXImageUtils::extractDcpFromDng(negative, profile));
    EXPECT_FALSE(QFile::exists(profile));

    entries[50721] = {T::Signed, matrix};
    entries[50936] = tiffText("Neutral");
    write(tiffBytes(entries, "ab"));
    EXPECT_TRUE(KXImageUtils::extractDcpFromDng(negative, profile));
    const TiffEntries expected{
        {50708, entries[50708]}, {50721, entries[50721]}, {50936, entries[50936]}};
    EXPECT_EQ(contentOf(profile), tiffBytes(expected, {}, 0x4352));
    EXPECT_FALSE(KXImageUtils::extractDcpFromDng(negative, profile)); // never overwrites
}
