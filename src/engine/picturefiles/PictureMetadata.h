#pragma once

#include "picturefiles/exiv2.h"
#include "pictures/ColorProfile.h"
#include "pictures/PictureInfo.h"

// What a file says about its picture beside the pixels.
struct PictureMetadata {
    Exiv2::ExifData exif;
    Exiv2::IptcData iptc;
    Exiv2::XmpData xmp;
    QByteArray icc;

    // Empty where the file holds none or can't be read. (any thread)
    static PictureMetadata fromFile(const QString& path);

    void describe(PictureInfo& info) const; // camera, lens and exposure
    int orientation() const; // EXIF 1 to 8
    ColorProfile::Ref profileWithoutICC() const; // of the pixels, where the file brings none
    double number(const char* exifKey, double missing) const;
    QString text(const char* exifKey) const;
};
