#include "retouch/exchangedPicture.h"

#include "picturefiles/PictureMetadata.h"
#include "picturefiles/TextureFile.h"
#include "pictures/KXImage.h"
#include "pictures/PictureMemory.h"
#include "pictures/converting.h"
#include "resources/KXSLocalization.h"
#include "retouch/resultLayer.h"

#include <opencv2/imgproc.hpp>

static constexpr int leastSide = 50; // as of every picture

static cv::Mat turned(const cv::Mat& pixels, int orientation)
{
    return orientation == 1 ? pixels
                            : KXImage(pixels, {}).imageByApplyingOrientation(orientation)->pixels();
}

Result<> writeFinishedPicture(
    const PictureState::Ref& picture, const QString& path, std::stop_token stop)
try {
    Result<PictureFile> file = finishedPicture(picture, stop);
    if (!file)
        return file.error();
    file->pixels = turned(file->pixels, picture->orientation);
    if (!writeTexture(*file, path))
        return Failure{localized("The picture can't be written to the disk.")};
    return {};
} catch (const std::exception& error) {
    return failureFrom(error);
}

// Many programs drop the profile that they were given and leave the numbers as they are.
static ColorProfile::Ref profileOf(const PictureFile& file, const QString& path)
{
    const QByteArray icc = PictureMetadata::fromFile(path).icc;
    const ColorProfile::Ref given = ColorProfile::working();
    if (icc.isEmpty() || icc == given->icc())
        return given;
    return file.profile ? file.profile : ColorProfile::fromICC(icc); // null with floats of light
}

static cv::Mat inWorkingColors(const cv::Mat& pixels, const ColorProfile::Ref& profile)
{
    const auto inColors = [&](const cv::Mat& colors) {
        return convertedPixels(colors, profile, ColorProfile::working(), 16);
    };
    if (pixels.channels() == 3)
        return inColors(pixels);
    cv::Mat colors, alpha, result;
    cv::cvtColor(pixels, colors, cv::COLOR_RGBA2RGB);
    cv::extractChannel(pixels, alpha, 3);
    cv::merge(std::vector{inColors(colors), convertedPixels(alpha, {}, {}, 16)}, result);
    return result;
}

Result<std::shared_ptr<KXLayer>> layerWithChangedPicture(const QString& path,
    const PictureState& picture, const QString& texturePath, std::stop_token stop)
try {
    Result<PictureFile> file = readPictureFile(path, 0, stop);
    if (!file)
        return file.error();
    const ColorProfile::Ref profile = profileOf(*file, path);
    if (!profile)
        return Failure{localized("This kind of file can't be read.")};
    if (std::min(file->pixels.cols, file->pixels.rows) < leastSide)
        return Failure{localized("The minimum image size is 50x50 pixels.")};

    // A quarter turn is taken back by the other one, all else by itself.
    const int orientation = picture.orientation;
    const int back = orientation == 6 ? 8 : orientation == 8 ? 6 : orientation;
    PictureFile layer;
    layer.pixels = inWorkingColors(std::exchange(file->pixels, {}), profile);
    layer.pixels = turned(layer.pixels, file->info.orientation);
    layer.pixels = turned(layer.pixels, back);
    layer.profile = ColorProfile::working();
    layer.info.size = {layer.pixels.cols, layer.pixels.rows};
    layer.info.showsScene = showScene(picture.layers);
    if (stop.stop_requested())
        return Failure{renderWasCancelled};
    return layerWithPicture(std::move(layer), texturePath);
} catch (const std::exception& error) {
    return failureFrom(error);
}
