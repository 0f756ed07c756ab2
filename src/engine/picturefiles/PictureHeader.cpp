#include "picturefiles/PictureHeader.h"

#include "picturefiles/CameraInfo.h"
#include "picturefiles/CameraRaw.h"
#include "picturefiles/FileFormat.h"
#include "pictures/ColorProfile.h"
#include "pictures/lcms.h"

static std::optional<PictureHeader> headerOfCameraFile(const QString& path)
{
    int error = 0;
    const auto raw = openCameraFile(path, error);
    if (!raw || error)
        return {};
    const PictureInfo info = cameraInfo(raw->imgdata);
    PictureHeader header;
    header.size = info.size;
    header.orientation = info.orientation;
    header.depth = 16;
    header.format = raw->imgdata.idata.dng_version ? "dng" : "raw";
    header.metadata = PictureMetadata::fromFile(path);
    return header;
}

static QString nameOfColors(const StoredPicture& picture, const PictureMetadata& metadata)
{
    const QByteArray& icc = metadata.icc;
    if (const ProfileHandle profile{cmsOpenProfileFromMem(icc.constData(), icc.size())})
        return nameOfProfile(profile.get());
    const bool isLight = picture.depth == 32;
    return picture.colors == 4 || isLight ? QString() : metadata.profileWithoutICC()->name();
}

static bool mayBeCameraFile(const FileFormat* format)
{
    return !format || format->isLikeCameraFile;
}

bool isCameraFile(const QString& path)
{
    int error = 0;
    return mayBeCameraFile(FileFormat::ofFile(path)) && openCameraFile(path, error) && !error;
}

std::optional<PictureHeader> PictureHeader::fromFile(const QString& path)
{
    const FileFormat* format = FileFormat::ofFile(path);
    if (mayBeCameraFile(format))
        if (auto header = headerOfCameraFile(path))
            return header;
    if (!format)
        return {};
    ReadRequest request{path, format->name};
    request.needsPixels = false;
    const Result<StoredPicture> picture = format->read(request);
    if (!picture || picture->size.isEmpty())
        return {};

    PictureHeader header;
    header.metadata = PictureMetadata::fromFile(path);
    if (!picture->icc.isEmpty())
        header.metadata.icc = picture->icc;
    header.format = format->name;
    header.size = picture->size;
    header.orientation = format->isUpright ? 1 : header.metadata.orientation();
    header.depth = picture->depth;
    header.colors = picture->colors;
    header.profileName = nameOfColors(*picture, header.metadata);
    return header;
}
