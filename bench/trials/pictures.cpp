#include "Trial.h"
#include "merging/KXHDRSettings.h"
#include "negative.h"
#include "picturefiles/KXImageUtils.h"
#include "picturefiles/WrittenFormat.h"
#include "picturefiles/exposures.h"
#include "processor/KXHDRImageProcessor.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QtEndian>

#include <OpenImageIO/imageio.h>

#include <zlib.h>

// Numbers that are seldom else in a file, so that damage finds where it tells its size.
static constexpr int width = 67, height = 47;

// ---- samples

static cv::Mat paintedPicture()
{
    cv::Mat pixels(height, width, CV_8UC3);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.at<cv::Vec3b>(y, x) = cv::Vec3b(3 * x, 5 * y, (x * y) & 0xff);
    return pixels;
}

static void writeByEditor(const QString& folder)
{
    const auto image = std::make_shared<KXImage>(paintedPicture(), ColorProfile::sRGB());
    const QVariantMap metadata{{"{TIFF}", QVariantMap{{"Make", "One"}, {"Model", "Two"}}},
        {"{Exif}", QVariantMap{{"FNumber", 8}, {"ExposureTime", 0.01}, {"FocalLength", 35}}}};
    for (const WrittenFormat& format : WrittenFormat::all())
        for (const int depth : format.depths)
            for (const int compression : format.compressions + QList{1})
                if (!format.isPage)
                    KXImageUtils::writeImage(image,
                        QString("%1/%2-%3.%4")
                            .arg(folder)
                            .arg(depth)
                            .arg(compression)
                            .arg(format.extensions.first()),
                        format.identifier,
                        {{"Depth", depth}, {"{TIFF}", QVariantMap{{"Compression", compression}}}},
                        metadata);
}

static void writeByLibrary(const cv::Mat& pixels, const QString& path)
{
    const auto file = OIIO::ImageOutput::create(path.toStdString());
    const OIIO::ImageSpec layout(pixels.cols, pixels.rows, 3, OIIO::TypeDesc::UINT8);
    if (file && file->open(path.toStdString(), layout))
        file->write_image(OIIO::TypeDesc::UINT8, pixels.data);
}

static void writeForeignFiles(const QString& folder)
{
    for (const char* kind : {"avif", "bmp", "exr", "gif", "hdr", "heic", "tga", "webp"})
        writeByLibrary(paintedPicture(), folder + "/picture." + kind);
    // High enough to be read in parts, and plain, so that damage finds where its pixels begin.
    writeByLibrary(cv::Mat(523, 8, CV_8UC3, cv::Scalar::all(90)), folder + "/high.jpg");
}

static void writeNegative(const QString& folder)
{
    QByteArray sensor;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const quint16 number = negative::number(x, y, {x / 70., y / 50., 0.5});
            sensor.append(reinterpret_cast<const char*>(&number), sizeof number);
        }
    QFile file(folder + "/sensor.dng");
    if (file.open(QFile::WriteOnly))
        file.write(tiffBytes(negative::entries(width, height), sensor));
}

static void writePictures(const QString& folder)
{
    writeByEditor(folder);
    writeForeignFiles(folder);
    writeNegative(folder);
}

// ---- opening

static void waitUntil(const bool& isDone)
{
    while (!isDone)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

static KXImage::Ref developed(const QStringList& paths)
{
    QList<QUrl> urls;
    for (const QString& path : paths)
        urls.append(QUrl::fromLocalFile(path));
    const auto processor = std::make_shared<KXHDRImageProcessor>();
    processor->setHdrSettings(std::make_shared<KXHDRSettings>());
    bool isLoaded = false, isRendered = false;
    processor->loadImageFromURLs(urls, false, [&](const auto&, const auto&) { isLoaded = true; });
    waitUntil(isLoaded);
    if (!processor->isLoaded()) {
        if (processor->loadFailure().isEmpty())
            qFatal("the photographer doesn't learn why it can't be opened");
        return {};
    }
    KXImage::Ref image;
    processor->render(
        {.longestSide = 32, .colorSpace = 1, .depth = 8}, [&](const RenderAnswer& answer) {
            image = answer.image;
            isRendered = true;
        });
    waitUntil(isRendered);
    if (!image)
        qFatal("an opened picture can't be rendered");
    return image;
}

// By itself, and between exposures.
static bool openPicture(const QString& damaged, const QString& sound)
{
    KXImageUtils::thumbnailJPEGFromImageAtPath(damaged, 32);
    isBracketWithURL(QUrl::fromLocalFile(damaged), QUrl::fromLocalFile(sound));
    const auto image = developed({damaged});
    if (!image)
        return false;
    KXImageUtils::writeImage(image, damaged + "-exported.jpg", "public.jpeg", {},
        KXImageUtils::metadataWithPath(damaged));
    developed({sound, damaged, sound});
    return true;
}

const Trial pictures{"pictures", writePictures, openPicture};
