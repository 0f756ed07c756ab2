#pragma once

#include "basics/Result.h"
#include "pictures/KXImage.h"
#include "rendering/Program.h"

#include <stop_token>

class RenderCache;

// Renders of one lane follow each other, those of different lanes run side by side.
enum class RenderLane { Shown, Rough, Background };

// What is wanted of a picture. What is left out means all of it, in full size and quality.
struct RenderRequest {
    PictureState::Ref picture{}; // null: the one of the processor that is asked, as it is then

    QRectF region{}; // in the cropped picture, y up; in the canvas where the crop is not applied
    QSize size{}; // pixels of the result; where they are left out, those of the region,
    int longestSide = std::numeric_limits<int>::max(); // but on no side more than these
    bool appliesCrop = true;
    Program::Content content = Program::Everything;

    double largestScale = 1; // beyond it the result is enlarged: rougher, sooner
    int mapSide = Program::sharpMapSide; // how effects see the whole: likewise
    int colorSpace = 0; // as in ColorProfile::withCode
    ColorProfile::Ref profile{}; // instead of that, if there is one
    int depth = 32; // 8, 16, or 32 for float
    bool isClamped = false; // finite and within 0 to 1; always with 8 and 16 bits
    bool marksHighlights = false, marksShadows = false; // clipped places
    OverlayPixelsType overlayPixelsType = NoPixels;

    // For processors and queues.
    bool wantsImage = true;
    bool wantsThumbnail = false; // the same object while the picture stays the same
    bool wantsOriginal = false; // the same region before the first filter
    bool usesCache = true; // a large picture that is needed once would drive out all others
    std::shared_ptr<RenderCache> cache{}; // null: the one that all pictures share
    RenderLane lane = RenderLane::Shown;

    // Of something that stays or leaves the program: fails where a picture could only be read
    // reduced.
    bool needsFullPictures = false;
    std::stop_token stop{}; // cancels it
};

inline constexpr char renderWasCancelled[] = "cancelled";

// The image alone, at once. Nothing else is read than what is given, and the cache never changes
// the result. Many may run side by side; each uses all processors.
Result<KXImage::Ref> render(const RenderRequest& request, RenderCache& cache);
