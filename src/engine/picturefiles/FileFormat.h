#pragma once

#include "picturefiles/StoredPicture.h"

// A kind of picture file other than those of cameras.
struct FileFormat {
    const char* name; // as OpenImageIO calls it
    Result<StoredPicture> (*decode)(const ReadRequest&);
    bool isLikeCameraFile = false; // many of those begin like this one
    bool isUpright = false; // its decoder turns the picture

    Result<StoredPicture> read(const ReadRequest& request) const;

    // By the content, not by the name. Null for any other file.
    static const FileFormat* ofFile(const QString& path);
};
