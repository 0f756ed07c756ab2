#pragma once

#include "basics/Result.h"

#include <QByteArray>
#include <QSize>

#include <opencv2/core.hpp>

#include <stop_token>

// Pixels as a decoder finds them, before anybody asks what they mean.
struct StoredPicture {
    cv::Mat pixels; // a channel for each color and one for alpha
    int colors = 3; // 1: grey; 4: cyan, magenta, yellow and black, without alpha; 0 is no ink
    int depth = 8; // bits of each channel: 8, 16 or 32 for floats
    bool hasAlpha = false, isMultiplied = false; // the colors by their alpha
    QByteArray icc;
    QSize size; // of the full picture

    int type() const; // of the pixels
};

// In memory that is kept for the next file.
struct FileData {
    cv::Mat memory;
    QByteArray bytes; // within it
};

// What to read, and how much of it is needed.
struct ReadRequest {
    QString path;
    const char* format; // as OpenImageIO calls it
    int leastLongerSide = 0; // 0: the full picture
    std::stop_token stop = {};
    bool needsPixels = true; // else only what the file tells about them

    FileData data() const; // of the file as far as it is needed
};
Result<StoredPicture> decodeJpeg(const ReadRequest&);
Result<StoredPicture> decodeJpegData(const QByteArray& data, const ReadRequest&); // from memory
Result<StoredPicture> decodeJpeg2000(const ReadRequest&);
Result<StoredPicture> decodeHeif(const ReadRequest&);
Result<StoredPicture> decodeWebP(const ReadRequest&);
Result<StoredPicture> decodeByOpenImageIO(const ReadRequest&); // any other

// Fails where there is no room for a picture with all copies of it that the editor needs at once.
// Its decoder may hold further bytes for each pixel.
Result<> checkMemory(const StoredPicture& picture, double bytesOfDecoder = 0);
Result<> checkMemory(QSize size, double bytesOfPixel);
Failure damagedFailure(const QString& reason);
Failure noPixelsFailure();
inline Failure cancelledFailure() { return {"cancelled"}; }
