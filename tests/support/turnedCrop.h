#pragma once

#include "crop/HWNCropDescription.h"

// The middle of a photograph of 1200 x 800 pixels, at an angle.
inline HWNCropDescription turnedCrop()
{
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({1200, 800});
    crop.setCropRect({300, 200, 600, 400});
    crop.setRotation(0.2);
    return crop;
}
