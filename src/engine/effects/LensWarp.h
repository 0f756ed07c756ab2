#pragma once

#include "effects/EffectValues.h"
#include "pictures/PictureInfo.h"
#include "pictures/Warp.h"

#include <QMap>

// How the lens correction with these values moves the pixels of a picture. Directions are those of
// the picture as it is seen, turned by this EXIF orientation. Null when nothing moves.
std::shared_ptr<const Warp> lensWarp(
    const EffectValues& values, const PictureInfo& info, int orientation);

// The values that move the same pixels when the picture is seen in another orientation.
QMap<QString, double> turnedLens(const EffectValues& values, int before, int after);
