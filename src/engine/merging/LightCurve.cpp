#include "merging/LightCurve.h"

static Color workingLight(const ColorProfile& profile, Color value)
{
    Tile pixel(QRect(0, 0, 1, 1));
    pixel.row(0, 0)[0] = value.r;
    pixel.row(1, 0)[0] = value.g;
    pixel.row(2, 0)[0] = value.b;
    profile.toWorking(pixel);
    return exactlyDecoded(Color{pixel.row(0, 0)[0], pixel.row(1, 0)[0], pixel.row(2, 0)[0]});
}

LightOfProfile::LightOfProfile(const ColorProfile& profile)
    : curve(LightCurve::fromFunction([&](float value) {
        return workingLight(profile, {value, value, value}).g;
    }))
{
    const Color primaries[3] = {workingLight(profile, {1, 0, 0}), workingLight(profile, {0, 1, 0}),
        workingLight(profile, {0, 0, 1})};
    for (int i = 0; i < 3; ++i) {
        toWorking.m[0][i] = primaries[i].r;
        toWorking.m[1][i] = primaries[i].g;
        toWorking.m[2][i] = primaries[i].b;
    }
}
