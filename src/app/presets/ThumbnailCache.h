#pragma once

#include "pictures/KXImage.h"

#include <functional>
#include <stop_token>

// Small upright pictures of image files, for tiles and menus. Main thread only.
class ThumbnailCache {
public:
    using Completion = std::function<void(const KXImage::Ref& thumbnail)>;

    // At least as large as wanted where the file is, in pixels of its longer side. Answers at once
    // when the picture is there already or the file is missing, else when it was read. Null: it
    // can't be read. After a stop there may be no answer.
    static void getCachedThumbForPath(
        const QString& path, int maxSide, Completion completion, std::stop_token stop = {});

    static KXImage::Ref storedImageForPath(const QString& path); // of any size, or null
};
