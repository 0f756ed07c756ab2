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

constexpr float usualFading = 0.5f;

// Display values of linear light. The curve brings light to 0 to 1; one part keeps the color of
// what is very bright, the other lets it fade to white as film does. There each channel catches up
// with the brightest, which makes the sun golden, but would make blue lamps cyan and red ones
// orange: the nearer the middle channel is to the darkest, the more it keeps its place between the
// others.
template <class F> inline Color displayValues(Color light, F curve, float fading = usualFading)
{
    const Color seen = eachChannel(light, [](float x) { return std::max(x, 0.f); });
    const float brightest = std::max(largest(seen), 1e-6f), darkest = smallest(seen);
    const float high = curve(brightest), low = curve(darkest);
    const float scale = 1 / std::max(brightest - darkest, 1e-6f);
    const Color faded = eachChannel(seen, [=](float x) {
        const float place = (x - darkest) * scale;
        return mix(mix(low, high, place), curve(x), smoothstep(0, 0.5f, place));
    });
    return encoded(mix(seen * (high / brightest), faded, fading));
}
