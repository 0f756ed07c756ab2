/*
 * Reads the files that FileFormat knows and settles which colors their numbers mean. The decoder
 * of the format delivers a StoredPicture, alpha is separated, and metadata adds what the decoder
 * didn't find. giveMeaning then leaves the PictureFile with either a profile or, for light, a
 * matrix. It has to come last, since it depends on the profile that metadata may have supplied.
 */
#include "files/FileFormat.h"
#include "files/ForeignColors.h"
#include "files/PictureFile.h"
#include "files/PictureMetadata.h"
#include "files/alpha.h"
#include "pictures/MatrixProfile.h"
#include "resources/KXSLocalization.h"

static cv::Mat inThreeColors(const cv::Mat& pixels, bool hasAlpha)
{
    // Pixels with three or more channels are handed on without copying; the result then shares
    // their memory.
    if (pixels.channels() >= 3)
        return pixels;
    cv::Mat colors(pixels.size(), CV_MAKETYPE(pixels.depth(), 3 + hasAlpha));
    // Pairs of source and target: grey goes to 0, 1 and 2, and alpha from 1 to 3. The last pair
    // counts only when there is alpha.
    constexpr int channels[] = {0, 0, 0, 1, 0, 2, 1, 3};
    cv::mixChannels(&pixels, 1, &colors, 1, channels, 3 + hasAlpha);
    return colors;
}

// Some cameras tell only here that they wrote Adobe RGB.
static ColorProfile::Ref profileWithoutICC(const PictureMetadata& metadata)
{
    const bool isAdobeRGB = metadata.text("Exif.Iop.InteroperabilityIndex") == "R03";
    return ColorProfile::withCode(isAdobeRGB ? 2 : 1);
}

// Floats are light unless a profile says otherwise.
static std::optional<Matrix> workingFromLight(
    const StoredPicture& picture, const ColorProfile::Ref& profile)
{
    if (picture.pixels.depth() != CV_32F)
        return {};
    if (!profile)
        return workingFromSRGB;
    // A profile that is no simple matrix gives nothing, so the floats keep that profile instead of
    // becoming light.
    const auto* colors = dynamic_cast<const MatrixProfile*>(profile.get());
    return colors ? colors->workingFromLight() : std::nullopt;
}

static ColorProfile::Ref profileOf(const StoredPicture& picture)
{
    // Bytes 16 to 19 of an ICC profile name its color space. A profile for grey can't describe a
    // picture in colors, and inks are converted elsewhere, so both count as having no profile
    // here.
    const bool isOfGrey = picture.icc.mid(16, 4) == "GRAY", isGrey = picture.pixels.channels() < 3;
    return picture.isInk || (isOfGrey && !isGrey) ? nullptr : ColorProfile::fromICC(picture.icc);
}

static void giveMeaning(
    const StoredPicture& picture, const PictureMetadata& metadata, PictureFile& file)
{
    file.pixels = inThreeColors(picture.pixels, picture.hasAlpha);
    file.profile = profileOf(picture);
    // The first case that fits wins: light with a matrix, a usable profile, pixels converted
    // through a profile that can't be kept, and at last a guess without any profile.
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
        if (picture.isInk)
            file.pixels = sRGBPixelsFromInk(picture);
        file.profile = profileWithoutICC(metadata);
    }
}

Result<PictureFile> readCommonFile(const QString& path, int leastLongerSide, std::stop_token stop)
{
    const FileFormat* format = FileFormat::ofFile(path);
    if (!format)
        return Failure{localized("This kind of file can't be read.")};
    Result<StoredPicture> picture = format->decode({path, format->name, leastLongerSide, stop});
    if (!picture)
        return picture.error();
    separateAlpha(*picture);

    const auto metadata = PictureMetadata::fromFile(path);
    // A profile that the decoder found goes before the one in the metadata.
    if (picture->icc.isEmpty())
        picture->icc = metadata.icc;
    PictureFile file;
    metadata.describe(file.info);
    // Set after describe, so that the decoder's size wins over what the metadata may claim.
    file.info.size = picture->size;
    // Some decoders already turn the picture; applying the EXIF orientation again would turn it
    // twice.
    file.info.orientation = format->isUpright ? 1 : metadata.orientation();
    giveMeaning(*picture, metadata, file);
    return file;
}
