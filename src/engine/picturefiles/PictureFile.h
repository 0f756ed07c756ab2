#pragma once

#include "basics/Result.h"
#include "pictures/ColorProfile.h"
#include "pictures/PictureInfo.h"

#include <QString>

#include <stop_token>

// A picture as its file holds it.
struct PictureFile {
    // Red, green, blue and perhaps alpha (not multiplied in), interleaved, top row first, in stored
    // orientation: 8 or 16 bits or float.
    cv::Mat pixels;

    // What the numbers mean. Null for camera files: linear light of the sensor after white balance,
    // which info.workingFromCamera brings to working colors. There the largest number of 16 bits
    // stands for this much light:
    ColorProfile::Ref profile;
    double largestLight = 1;
    Color whiteBalance{1, 1, 1}; // with which each color was multiplied
    Color clippedLight{1, 1, 1}; // beyond it the light of a color was guessed from the others

    PictureInfo info; // its size is that of the full picture
};

// Knows a file by its content, not by its name. With a longer side given the picture may be
// smaller than in the file, but not smaller than that; it comes much sooner.
Result<PictureFile> readPictureFile(
    const QString& path, int leastLongerSide = 0, std::stop_token stop = {});

// The two kinds of files behind it. The first answers nothing when it isn't a camera file.
std::optional<Result<PictureFile>> readCameraFile(
    const QString& path, int leastLongerSide, std::stop_token stop);
Result<PictureFile> readCommonFile(const QString& path, int leastLongerSide, std::stop_token stop);
