#include "merging/LightCurve.h"

namespace {

struct Step {
    float here, next;
};

}

static float placeOf(float value)
{
    // In this order it is a number even where the file holds none.
    return std::min(1.f, std::max(0.f, value)) * LightCurve::steps;
}

static VECTORIZED void findSteps(const float* values, int* indices, int count)
{
    for (int i = 0; i < count; ++i)
        indices[i] = int(placeOf(values[i]));
}

// Tables are read one step at a time. In a loop of its own that leaves all others fast.
static void readSteps(const float* light, const int* indices, Step* found, int count)
{
    for (int i = 0; i < count; ++i)
        std::memcpy(&found[i], &light[indices[i]], sizeof(Step));
}

static VECTORIZED void mixSteps(const float* values, const Step* steps, float* light, int count)
{
    for (int i = 0; i < count; ++i) {
        const float place = placeOf(values[i]);
        light[i] = mix(steps[i].here, steps[i].next, place - int(place));
    }
}

void LightCurve::findLight(const float* values, float* found, int count) const
{
    constexpr int most = 256; // at a time, to stay in the nearest cache
    std::array<int, most> indices;
    std::array<Step, most> around;
    for (int begin = 0; begin < count; begin += most) {
        const int some = std::min(most, count - begin);
        findSteps(values + begin, indices.data(), some);
        readSteps(light.data(), indices.data(), around.data(), some);
        mixSteps(values + begin, around.data(), found + begin, some);
    }
}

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
