#pragma once

#include "effects/EffectValues.h"
#include "pictures/PictureInfo.h"
#include "pictures/Warp.h"

// How the lens correction with these values moves the pixels of a picture. Directions are those of
// the upright picture. Null when nothing moves.
std::shared_ptr<const Warp> lensWarp(const EffectValues& values, const PictureInfo& info);
