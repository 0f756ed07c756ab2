#pragma once

#include "pictures/PictureInfo.h"

#include <QFileInfo>

#include <functional>

// Camera and exposure of a photograph for those who show them. Negative numbers are missing.
struct KXExifInfo {
    double isoSpeed = 0, fNumber = 0, focaleLen = 0;
    int bitsPerChannel = 8;
    bool isRaw = false, isAppleCamera = false;
    QString cameraName, cameraModel;
    QString extension; // of the source file
    std::function<bool()> lcpAvailable = [] { return false; }; // a lens profile fits; may wait

    KXExifInfo() = default;
    KXExifInfo(const PictureInfo& info, const QString& path)
        : isoSpeed(info.isoSpeed)
        , fNumber(info.fNumber)
        , focaleLen(info.focalLength)
        , bitsPerChannel(info.bitsPerChannel)
        , isRaw(info.isRaw)
        , isAppleCamera(info.cameraMaker == "Apple")
        , cameraName(info.cameraMaker)
        , cameraModel(info.cameraModel)
        , extension(QFileInfo(path).suffix())
    {
    }
};
