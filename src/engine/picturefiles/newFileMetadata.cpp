#include "picturefiles/newFileMetadata.h"

#include "picturefiles/metadataBlocks.h"
#include "resources/application.h"

// Tags of the first directory that speak of the photograph. The others speak of pixels, or would
// make programs take the new file for one of a camera.
static const std::set<std::string> lastingTags{"Artist", "Copyright", "DateTime", "DocumentName",
    "HostComputer", "ImageDescription", "Make", "Model", "Rating", "RatingPercent", "XPAuthor",
    "XPComment", "XPKeywords", "XPSubject", "XPTitle"};

// Instructions and places that belong to the old pixels.
static const std::set<std::string> passingXmp{
    "crs", "Container", "GCamera", "GDepth", "GImage", "hdrgm", "xmpGImg"};
static const std::set<std::string> passingXmpTags{
    "ColorSpace", "PixelXDimension", "PixelYDimension"};

static Exiv2::ExifData newExif(const Exiv2::ExifData& source)
{
    Exiv2::ExifData exif;
    for (const Exiv2::Exifdatum& tag : source)
        if (tag.groupName() != "Image" || lastingTags.count(tag.tagName()))
            exif.add(tag);
    Exiv2::ExifThumb(exif).erase();

    // Encoded and decoded once, as the encoder leaves out tags that fit only some kinds of files.
    const QByteArray block = exifBlock({exif, {}, {}, {}});
    exif.clear();
    if (!block.isEmpty())
        Exiv2::ExifParser::decode(
            exif, reinterpret_cast<const Exiv2::byte*>(block.data()), uint32_t(block.size()));
    return exif;
}

static Exiv2::XmpData newXmp(const Exiv2::XmpData& source)
{
    Exiv2::XmpData xmp;
    for (const Exiv2::Xmpdatum& entry : source) {
        const bool isPreview = entry.key().find("Xmp.xmp.Thumbnails") == 0;
        const bool isOfPixels = (entry.groupName() == "tiff" && !lastingTags.count(entry.tagName()))
            || (entry.groupName() == "exif" && passingXmpTags.count(entry.tagName()));
        if (!isPreview && !isOfPixels && !passingXmp.count(entry.groupName()))
            xmp.add(entry);
    }
    return xmp;
}

PictureMetadata lastingMetadata(const PictureMetadata& source)
{
    return {newExif(source.exif), source.iptc, newXmp(source.xmp), {}};
}

PictureMetadata newFileMetadata(const PictureMetadata& source, const WrittenPicture& picture)
{
    PictureMetadata metadata = lastingMetadata(source);
    Exiv2::ExifData& exif = metadata.exif;
    exif["Exif.Image.Orientation"] = uint16_t(1);
    exif["Exif.Image.Software"] = applicationName().toStdString();
    if (picture.density.x > 0) {
        exif["Exif.Image.XResolution"] = Exiv2::floatToRationalCast(float(picture.density.x));
        exif["Exif.Image.YResolution"] = Exiv2::floatToRationalCast(float(picture.density.y));
        exif["Exif.Image.ResolutionUnit"] = uint16_t(picture.density.isMetric ? 3 : 2);
    }
    exif["Exif.Photo.PixelXDimension"] = uint32_t(picture.pixels.cols);
    exif["Exif.Photo.PixelYDimension"] = uint32_t(picture.pixels.rows);
    PictureInfo info;
    source.describe(info);
    // The maker's notes, which name the lens, may be too long for the new file.
    if (!info.lens.isEmpty())
        exif["Exif.Photo.LensModel"] = info.lens.toStdString();
    const bool isSRGB = ColorProfile::fromICC(picture.icc) == ColorProfile::sRGB();
    exif["Exif.Photo.ColorSpace"] = uint16_t(isSRGB ? 1 : 0xffff);
    const auto interoperability = exif.findKey(Exiv2::ExifKey("Exif.Iop.InteroperabilityIndex"));
    if (interoperability != exif.end()) // would name the old colors
        exif.erase(interoperability);
    return metadata;
}
