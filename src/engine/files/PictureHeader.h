#pragma once

#include "files/PictureMetadata.h"

// What a file tells of its picture without the pixels being read.
struct PictureHeader {
    QSize size; // stored orientation
    int orientation = 1; // EXIF
    int depth = 8; // bits of each channel: 8, 16 or 32 for floats
    int colors = 3; // 1: grey; 4: inks
    QString profileName; // empty for light
    PictureMetadata metadata;

    // Nothing when the file can't be read. (any thread)
    static std::optional<PictureHeader> fromFile(const QString& path);

    QSize uprightSize() const { return orientation > 4 ? size.transposed() : size; }
};
