#pragma once

#include "processor/KXImageProcessor.h"

// The unprocessed picture, small. Made when first asked for; the same objects until the picture or
// its crop change.
struct KXImageProcessor::Originals {
    Image whole, cropped;
    Image croppedMiddle; // of merged exposures

    void forget() { whole = cropped = croppedMiddle = nullptr; }
    void forgetCropped() { cropped = croppedMiddle = nullptr; }
};
