#pragma once

#include "basics/Result.h"
#include "picturefiles/PictureMetadata.h"

#include <opencv2/core.hpp>

// Dots for each inch, or for each centimeter. 0: unknown.
struct Density {
    double x = 0, y = 0;
    bool isMetric = false;

    double dotsPerInch() const { return isMetric ? x * 2.54 : x; }
};

// A finished picture on its way into a file. Writers give the system's own reason for a failure,
// because Qt calls a full disk an unknown error.
struct WrittenPicture {
    cv::Mat pixels; // red, green and blue, or grey; 8 or 16 bits or float
    QByteArray icc;
    Density density;
    double quality = 0.85; // 0 to 1
    int tiffCompression = 1; // as in TIFF files: 1 none, 5 LZW, 8 ZIP
    PictureMetadata metadata; // true for this file
};

Result<> writeJpeg(const WrittenPicture&, const QString& path);
Result<> writeJpeg2000(const WrittenPicture&, const QString& path);
Result<> writePng(const WrittenPicture&, const QString& path);
Result<> writeTiff(const WrittenPicture&, const QString& path);
Result<> writePdf(const WrittenPicture&, const QString& path);
Result<> writePhotoshop(const WrittenPicture&, const QString& path);

QByteArray encodedJpeg(const WrittenPicture&); // on all cores
Result<> writeData(const QByteArray& data, const QString& path);
