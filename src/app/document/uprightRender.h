#pragma once

#include "basics/Result.h"
#include "processor/KXImageProcessor.h"

// Renders a picture for a file or for paper: upright and of this size as it is seen. The request
// tells how, but not what. Answers once, on the main thread, and keeps the picture until then.
using UprightAnswer = std::function<void(const Result<KXImage::Ref>& image)>;
void renderUpright(const std::shared_ptr<KXImageProcessor>& picture, QSizeF size,
    RenderRequest request, UprightAnswer answer);
