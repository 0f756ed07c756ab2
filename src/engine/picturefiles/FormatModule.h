#pragma once

#include "picturefiles/PictureFile.h"
#include "picturefiles/PictureWriter.h"
#include "picturefiles/StoredPicture.h"
#include "pictures/MaskPixels.h"

// All that goes through OpenImageIO. That library brings 200 others, which take a third of a second
// to load.
struct FormatModule {
    Result<StoredPicture> (*decode)(const ReadRequest&);
    Result<> (*writeTiff)(const WrittenPicture&, const QString& path);
    bool (*writeTexture)(const PictureFile& picture, const QString& path);
    Result<QByteArray> (*maskData)(const MaskPixels&);
    Result<MaskPixels> (*maskFromData)(const QByteArray&);
};

struct HeifModule {
    Result<StoredPicture> (*decode)(const ReadRequest&);
};

namespace openImageIO {
Result<StoredPicture> decode(const ReadRequest&);
Result<> writeTiff(const WrittenPicture&, const QString& path);
bool writeTexture(const PictureFile& picture, const QString& path);
Result<QByteArray> maskData(const MaskPixels&);
Result<MaskPixels> maskFromData(const QByteArray&);
}
