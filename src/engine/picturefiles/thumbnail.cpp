#include "picturefiles/thumbnail.h"

#include "picturefiles/CameraInfo.h"
#include "picturefiles/CameraRaw.h"
#include "picturefiles/FileFormat.h"
#include "picturefiles/PictureFile.h"
#include "pictures/converting.h"

#include <QFile>

#include <opencv2/imgproc.hpp>

static bool hasShapeOf(cv::Size preview, QSize picture)
{
    const double ratio
        = double(preview.width) * picture.height() / (double(preview.height) * picture.width());
    return std::abs(ratio - 1) < 0.02;
}

// LibRaw itself would write beyond its memory where a damaged file contradicts itself.
static QByteArray previewIn(const QString& path, const CameraRaw& raw)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly) || !file.seek(raw.previewStart()))
        return {};
    QByteArray preview = file.read(std::min<qint64>(raw.imgdata.thumbnail.tlength, file.size()));
    return preview.replace(0, 2, "\xff\xd8"); // some cameras begin with something else
}

// Nothing where it is smaller than wanted or has black bars.
static std::optional<PictureFile> previewOfCameraFile(const QString& path, int longerSide)
{
    int error = 0;
    const auto raw = openCameraFile(path, error);
    if (!raw || error)
        return {};
    const auto preview = decodeJpegData(previewIn(path, *raw), {path, "jpeg", longerSide});
    PictureFile file;
    file.info = cameraInfo(raw->imgdata);
    if (!preview || preview->colors != 3
        || std::max(preview->size.width(), preview->size.height()) < longerSide
        || !hasShapeOf(preview->pixels.size(), file.info.size))
        return {};
    file.pixels = preview->pixels;
    file.profile = ColorProfile::sRGB();
    return file;
}

static cv::Mat shrunk(const cv::Mat& pixels, int longerSide)
{
    const double scale = std::min(double(longerSide) / std::max(pixels.cols, pixels.rows), 1.);
    const cv::Size size(
        std::max(cvRound(pixels.cols * scale), 1), std::max(cvRound(pixels.rows * scale), 1));
    cv::Mat result;
    cv::resize(pixels, result, size, 0, 0, cv::INTER_AREA);
    return result;
}

static cv::Mat displayValues(const PictureFile& file, const cv::Mat& light)
{
    Tile tile = tileOfRows(light, {0, light.rows});
    forEachPixel(tile, [&](Color c) {
        return closed(file.info.workingFromCamera * (c * float(file.largestLight)));
    });
    cv::Mat result;
    cv::merge(tile.planes.data(), 3, result);
    return result;
}

KXImage::Ref thumbnailOfFile(const QString& path, int longerSide)
try {
    const FileFormat* format = FileFormat::ofFile(path);
    std::optional<PictureFile> file;
    if (!format || format->isLikeCameraFile)
        file = previewOfCameraFile(path, longerSide);
    if (!file) {
        auto read = readPictureFile(path, longerSide);
        if (!read)
            return {};
        file = std::move(*read);
    }
    cv::Mat pixels = shrunk(file->pixels, longerSide);
    if (pixels.channels() == 4)
        cv::cvtColor(pixels, pixels, cv::COLOR_RGBA2RGB);
    if (!file->profile)
        pixels = displayValues(*file, pixels);
    const KXImage image(pixels, file->profile ? file->profile : ColorProfile::working());
    return image.imageByApplyingOrientation(file->info.orientation, 1, 8);
} catch (const std::exception&) { // the memory doesn't hold it
    return {};
}
