#pragma once

#include "basics/Result.h"

#include <QByteArray>
#include <QSize>

#include <opencv2/core.hpp>

#include <stop_token>

// Pixels as a decoder finds them, before anybody asks what they mean.
struct StoredPicture {
    cv::Mat pixels; // 1 or 3 channels or 4 inks; one more for alpha
    bool hasAlpha = false, isMultiplied = false; // the colors by their alpha
    bool isInk = false; // cyan, magenta, yellow and black; 0 is no ink
    QByteArray icc;
    QSize size; // of the full picture
};

// What to read, and how much of it is needed.
struct ReadRequest {
    QString path;
    const char* format; // as OpenImageIO calls it
    int leastLongerSide = 0; // 0: the full picture
    std::stop_token stop;

    QByteArray data() const; // of the whole file
};
Result<StoredPicture> decodeJpeg(const ReadRequest&);
Result<StoredPicture> decodeJpeg2000(const ReadRequest&);
Result<StoredPicture> decodeHeif(const ReadRequest&);
Result<StoredPicture> decodeWebP(const ReadRequest&);
Result<StoredPicture> decodeByOpenImageIO(const ReadRequest&); // any other

// Fails where a picture can't be held beside what the editor makes of it.
Result<> checkMemory(qint64 width, qint64 height, int bytesOfPixel);
Failure damagedFailure(const QString& reason);
inline Failure cancelledFailure() { return {"cancelled"}; }
