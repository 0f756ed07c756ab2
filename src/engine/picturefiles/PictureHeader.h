#pragma once

#include "picturefiles/PictureMetadata.h"

// What a file tells of its picture without the pixels being read.
struct PictureHeader {
    QSize size; // stored orientation
    int orientation = 1; // EXIF
    int depth = 8; // bits of each channel: 8, 16 or 32 for floats
    int colors = 3; // 1: grey; 4: inks
    QByteArray format; // "jpeg", "tiff", ...; of cameras "dng", or their own "raw"
    QString profileName; // empty for light
    PictureMetadata metadata;

    // Nothing when the file can't be read. (any thread)
    static std::optional<PictureHeader> fromFile(const QString& path);

    QSize uprightSize() const { return orientation > 4 ? size.transposed() : size; }
};

// Whether it holds what a sensor saw. (any thread)
bool isCameraFile(const QString& path);
