#pragma once

#include "basics/Result.h"
#include "pictures/KXImage.h"
#include "rendering/Program.h"

#include <stop_token>

class RenderCache;

struct RenderRequest {
    QRectF region; // in the cropped picture, y up; in the canvas where the crop is not applied
    QSize size; // pixels of the result
    bool appliesCrop = true;
    double largestScale = 1; // beyond it the result is enlarged: rougher, sooner
    Program::Content content = Program::Everything;

    int colorSpace = 0; // as in ColorProfile::withCode
    int depth = 32; // 8, 16, or 32 for float
    bool isClamped = false; // finite and within 0 to 1; always with 8 and 16 bits
    bool marksHighlights = false, marksShadows = false; // clipped places
    OverlayPixelsType overlayPixelsType = NoPixels;
};

inline constexpr char renderWasCancelled[] = "cancelled";

// Nothing else is read than what is given, and the cache never changes the result. Many may run
// side by side; each uses all processors.
Result<KXImage::Ref> render(PictureState::Ref picture, const RenderRequest& request,
    RenderCache& cache, std::stop_token stop = {});
