#pragma once

#include "picturefiles/PictureMetadata.h"

// Metadata as files hold it; empty where there is none.
QByteArray exifBlock(const PictureMetadata& metadata); // begins like a TIFF file
QByteArray xmpBlock(const PictureMetadata& metadata);
QByteArray iptcBlock(const PictureMetadata& metadata);

// A block of the kind that Photoshop files are full of, and JPEG files keep IPTC data in.
QByteArray photoshopBlock(quint16 identifier, const QByteArray& data);

template <class Number> void append(QByteArray& data, Number number) // the highest byte first
{
    for (int byte = sizeof number - 1; byte >= 0; --byte)
        data.append(char(number >> (8 * byte)));
}
