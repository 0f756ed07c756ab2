#pragma once

#include "light/Color.h"
#include "pictures/PictureInfo.h"

// What all ways from scene light to the display have in common.

// Stops to add: cameras keep room for highlights, so their light looks too dark as it is.
inline float displayExposure(const PictureInfo& picture)
{
    return picture.isRaw ? picture.baselineExposure + 0.85f : 0;
}

inline float stopsOfScene(Color light) { return fastLog2(std::max(luminosity(light), 1e-6f)); }

// Stops that a tone loses, the more the darker it is. Without it blacks look grey.
inline float lossOfBlacks(float stops, float strength)
{
    const float u = stops + 3.3f;
    return strength / 2 * (std::sqrt(u * u + 1) - u);
}

// Display values of linear light. The curve brings light to 0 to 1; one half keeps the hue of what
// is very bright, the other lets it fade to white as film does.
template <class F> inline Color displayValues(Color light, F curve)
{
    const Color seen = eachChannel(light, [](float x) { return std::max(x, 0.f); });
    const float brightest = std::max(largest(seen), 1e-6f);
    const Color faded{curve(seen.r), curve(seen.g), curve(seen.b)};
    return encoded(mix(seen * (curve(brightest) / brightest), faded, 0.5f));
}
