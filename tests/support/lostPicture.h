#pragma once

#include "processor/KXImageProcessor.h"

// Reads a JPEG file whose card is pulled out once the small picture is there.
class LostPicture : public KXImageProcessor {
    Loader makeLoader() override
    {
        return [](const QStringList& paths, bool, std::stop_token stop) -> Result<LoadedPicture> {
            const auto isPulledOut = [](PictureFile&, std::stop_token) {
                throw std::runtime_error("The card has gone");
            };
            const auto source = Source::open(paths.front(), 100, stop, false, isPulledOut);
            return source ? Result<LoadedPicture>({*source, {}}) : source.error();
        };
    }
};
