#pragma once

#include "layers/PictureState.h"
#include "pictures/KXImage.h"

// The unprocessed picture, small. Made when first asked for; the same objects until the picture or
// its crop change.
struct Originals {
    KXImage::Ref whole, cropped;

    void forget() { whole = cropped = nullptr; }
};

PictureState::Ref untouchedPicture(const std::shared_ptr<const Source>& source);

// At once, on any thread; null where there is nothing.
KXImage::Ref smallOriginal(const PictureState::Ref& picture, bool appliesCrop);
