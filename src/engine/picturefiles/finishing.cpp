#include "picturefiles/finishing.h"

#include "files/replacing.h"
#include "picturefiles/FileFormat.h"
#include "picturefiles/PictureHeader.h"
#include "picturefiles/StoredPicture.h"
#include "picturefiles/newFileMetadata.h"
#include "resources/KXSLocalization.h"

#include <QFile>

static Result<> writeMetadata(const PictureMetadata& metadata, const QString& path)
{
    try {
        const auto file = Exiv2::ImageFactory::open(QFile::encodeName(path).toStdString());
        file->readMetadata();
        file->setExifData(metadata.exif);
        file->setIptcData(metadata.iptc);
        file->setXmpData(metadata.xmp);
        file->writeMetadata();
        return {};
    } catch (const std::exception& error) {
        return Failure{error.what()};
    }
}

// Answers whether anything was missing.
template <class Data> static bool addMissing(Data& data, const Data& source)
{
    std::set<std::string> known; // a key may come several times
    for (const auto& entry : data)
        known.insert(entry.key());
    const auto before = data.count();
    for (const auto& entry : source)
        if (!known.count(entry.key()))
            data.add(entry);
    return data.count() > before;
}

Result<> copyMetadata(const QString& photograph, const QString& picture)
{
    for (const QString& path : {photograph, picture})
        if (!FileFormat::ofFile(path) && !isCameraFile(path))
            return Failure{localized("“%1” can't be read.").arg(path)};
    const PictureMetadata source = lastingMetadata(PictureMetadata::fromFile(photograph));
    PictureMetadata metadata = PictureMetadata::fromFile(picture);
    bool isMore = addMissing(metadata.exif, source.exif);
    isMore |= addMissing(metadata.iptc, source.iptc);
    isMore |= addMissing(metadata.xmp, source.xmp);
    if (!isMore)
        return {}; // spares copying a large file

    return replaceItem(picture, [&](const QString& item) -> Result<> {
        if (!QFile::copy(picture, item))
            return savingFailure(picture, qt_error_string());
        return writeMetadata(metadata, item);
    });
}

Result<> compressTiff(const QString& path)
{
    constexpr int zip = 8;
    const auto header = PictureHeader::fromFile(path);
    if (!header || header->format != "tiff")
        return Failure{localized("“%1” is no TIFF file.").arg(path)};
    const Result<StoredPicture> stored = decodeByOpenImageIO({path, "tiff"});
    if (!stored)
        return stored.error();
    if (stored->colors == 4)
        return Failure{localized("Pictures of inks can't be compressed.")};

    WrittenPicture picture;
    picture.pixels = stored->pixels;
    picture.icc = stored->icc;
    picture.tiffCompression = zip;
    picture.density = {header->metadata.number("Exif.Image.XResolution", 0),
        header->metadata.number("Exif.Image.YResolution", 0),
        header->metadata.number("Exif.Image.ResolutionUnit", 2) == 3};
    picture.metadata = newFileMetadata(header->metadata, picture);
    picture.metadata.exif["Exif.Image.Orientation"] = uint16_t(header->orientation);
    return replaceItem(path, [&](const QString& item) { return writeTiff(picture, item); });
}
