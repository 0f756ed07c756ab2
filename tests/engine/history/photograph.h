#pragma once

#include "picturefiles/Source.h"

// A photograph at whose pixels nobody looks.
inline const Source::Ref& photograph()
{
    static const Source::Ref source = [] {
        PictureFile file;
        file.pixels = cv::Mat(30, 40, CV_8UC3, cv::Scalar::all(128));
        file.profile = ColorProfile::working();
        file.info.size = {40, 30};
        return Source::fromFile(file);
    }();
    return source;
}
