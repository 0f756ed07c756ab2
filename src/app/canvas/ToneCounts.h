#pragma once

#include "pictures/KXImage.h"

// How many pixels of a picture have which brightness in sRGB, from black to white.
struct ToneCounts {
    enum Channel { Luminance, Red, Green, Blue };
    using Tones = std::array<quint32, 256>; // only what is white or brighter falls into the last

    std::array<Tones, 4> channels{}; // by Channel
    quint64 pixelCount = 0;

    static ToneCounts of(const KXImage& image);

    // How high a diagram is. Spikes run off its top, so that they don't flatten the rest.
    quint32 peak(Channel channel) const;
};
