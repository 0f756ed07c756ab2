#pragma once

#include "processor/KXImageProcessor.h"

// Reads a JPEG file small, and finds no memory for all of it.
class TooLargePicture : public KXImageProcessor {
    Loader makeLoader() override
    {
        return [](const QStringList& paths, bool, std::stop_token stop) -> Result<LoadedPicture> {
            const auto fail = [](PictureFile&, std::stop_token) { throw std::bad_alloc(); };
            const auto source = Source::open(paths.front(), 100, stop, false, fail);
            return source ? Result<LoadedPicture>({*source, {}}) : source.error();
        };
    }
};
