#pragma once

#include "processor/KXImageProcessor.h"

// The unprocessed picture, small. Made when first asked for; the same objects until the picture or
// its crop change.
struct KXImageProcessor::Originals {
    Image whole, cropped;

    void forget() { whole = cropped = nullptr; }
    void forgetCropped() { cropped = nullptr; }
};
