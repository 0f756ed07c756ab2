#pragma once

#include "light/Color.h"

#include <QSize>
#include <QString>

#include <optional>

// What is known of a photograph beside its pixels, as far as its development needs it.
struct PictureInfo {
    QSize size; // stored orientation
    int orientation = 1; // EXIF
    int bitsPerChannel = 8; // 32: light as floats
    bool isRaw = false; // a camera file
    bool isSceneLight = false; // its pixels are linear and may go beyond white
    bool showsScene = false; // display values of such light, which are reduced as softly
    bool isMerged = false; // of several exposures
    bool isToneMapped = false; // its range is fitted to a display by a look at the whole picture

    // White balance with which the pixels were read; tint in units of WhitePoint.
    double temperature = 6500, tint = 0;
    Matrix workingFromCamera; // after white balance; camera files only
    double baselineExposure = 0; // stops
    // Where all colors of the sensor were full there is white light of this strength, whatever the
    // light of the scene was. 0: unknown.
    float burntOutLight = 0;
    double brightestExposure = 3; // stops above the light; a guess where it isn't merged
    bool isMiddleDark = false; // nothing is near white in the middle one of merged exposures
    std::optional<float> lightValue; // EV at ISO 100 that the light 1 was exposed with

    QString cameraMaker, cameraModel, lens;
    double isoSpeed = -1, fNumber = -1, focalLength = -1, focusDistance = -1; // negative: unknown
    double cropFactor = 0; // 0: unknown
    double redScale = 1, blueScale = 1; // as the lens drew these colors, against green
    bool isWithoutFringes = false; // merging has removed what the lens drew

    // Whether no camera decided how bright its light should look: a look at the whole picture does.
    bool hasAnyExposure() const { return isMerged || (isSceneLight && isToneMapped && !isRaw); }
};
