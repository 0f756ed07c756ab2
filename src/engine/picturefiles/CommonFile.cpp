#include "picturefiles/FileFormat.h"
#include "picturefiles/ForeignColors.h"
#include "picturefiles/PictureFile.h"
#include "picturefiles/PictureMetadata.h"
#include "picturefiles/alpha.h"
#include "pictures/MatrixProfile.h"
#include "resources/KXSLocalization.h"

#include <QFile>

static cv::Mat inThreeColors(const cv::Mat& pixels, bool hasAlpha)
{
    if (pixels.channels() >= 3)
        return pixels;
    cv::Mat colors(pixels.size(), CV_MAKETYPE(pixels.depth(), 3 + hasAlpha));
    constexpr int channels[] = {0, 0, 0, 1, 0, 2, 1, 3};
    cv::mixChannels(&pixels, 1, &colors, 1, channels, 3 + hasAlpha);
    return colors;
}

// Floats are light unless a profile says otherwise.
static std::optional<Matrix> workingFromLight(
    const StoredPicture& picture, const ColorProfile::Ref& profile)
{
    if (picture.depth != 32 || picture.colors == 4)
        return {};
    if (!profile)
        return workingFromSRGB;
    const auto* colors = dynamic_cast<const MatrixProfile*>(profile.get());
    return colors ? colors->workingFromLight() : std::nullopt;
}

static ColorProfile::Ref profileOf(const StoredPicture& picture)
{
    const bool isOfGrey = picture.icc.mid(16, 4) == "GRAY";
    return picture.colors == 4 || (isOfGrey && picture.colors > 1)
        ? nullptr
        : ColorProfile::fromICC(picture.icc);
}

static void giveMeaning(
    const StoredPicture& picture, const PictureMetadata& metadata, PictureFile& file)
{
    file.pixels = inThreeColors(picture.pixels, picture.hasAlpha);
    file.profile = profileOf(picture);
    if (const auto matrix = workingFromLight(picture, file.profile)) {
        file.profile = nullptr;
        file.info.isSceneLight = true;
        file.info.workingFromCamera = *matrix;
    } else if (file.profile) {
        return;
    } else if (const auto pixels = workingPixelsFromProfile(picture)) {
        file.pixels = *pixels;
        file.profile = ColorProfile::working();
    } else {
        if (picture.colors == 4)
            file.pixels = sRGBPixelsFromInk(picture);
        file.profile = metadata.profileWithoutICC();
    }
}

Result<PictureFile> readCommonFile(const QString& path, int leastLongerSide, std::stop_token stop)
{
    QFile file(path);
    if (file.exists() && file.size() == 0) // also pipes, which would wait for a writer
        return Failure{localized("The file is empty.")};
    if (!file.open(QFile::ReadOnly))
        return Failure{file.errorString()};
    const FileFormat* format = FileFormat::ofFile(path);
    if (!format)
        return Failure{localized("This kind of file can't be read.")};
    Result<StoredPicture> picture = format->read({path, format->name, leastLongerSide, stop});
    if (!picture)
        return picture.error();
    separateAlpha(*picture);

    const auto metadata = PictureMetadata::fromFile(path);
    if (picture->icc.isEmpty())
        picture->icc = metadata.icc;
    PictureFile result;
    metadata.describe(result.info);
    result.info.size = picture->size;
    result.info.bitsPerChannel = picture->depth;
    result.info.orientation = format->isUpright ? 1 : metadata.orientation();
    giveMeaning(*picture, metadata, result);
    return result;
}
