#include "Picture.h"

#include <tbb/parallel_for.h>

static constexpr int kRounds = 5; // each looks twice as far as the one before
static constexpr float kTolerance = 2.2f; // differences taken for noise, in standard deviations
static constexpr float kKernel[] = {0.375f, 0.25f, 0.0625f}; // by distance from the center

namespace {
struct Light { // without the color of the surface
    vec3 color;
    float variance;
};
using Lights = std::vector<Light>;
}

static float brightness(vec3 color) { return (color.x + color.y + color.z) / 3; }

// 1 where both pixels show the same surface, near 0 across edges.
static float likeness(const Pixel& a, const Pixel& b)
{
    const float lengths = glm::length(a.normal) * glm::length(b.normal);
    const float facing = std::max(0.0f, glm::dot(a.normal, b.normal) / std::max(1e-6f, lengths));
    const float apart
        = std::abs(a.distance - b.distance) / (0.03f * std::min(a.distance, b.distance));
    return std::pow(facing, 48.0f) * std::exp(-apart);
}

// A first rough mean over the neighbors: single pixels are too uncertain to compare.
static Light roughly(const Picture& picture, const Lights& lights, int x, int y)
{
    Light sum{vec3(0), 0};
    float total = 0;
    for (int dy = -1; dy <= 1; ++dy) {
        for (int dx = -1; dx <= 1; ++dx) {
            const size_t i = picture.at(std::clamp(x + dx, 0, picture.width - 1),
                std::clamp(y + dy, 0, picture.height - 1));
            const float weight = kKernel[std::abs(dx)] * kKernel[std::abs(dy)];
            sum.color += weight * lights[i].color;
            sum.variance += weight * lights[i].variance;
            total += weight;
        }
    }
    return {sum.color / total, sum.variance / total};
}

static Light evened(
    const Picture& picture, const Lights& lights, const Lights& rough, int x, int y, int step)
{
    const size_t center = picture.at(x, y);
    const Pixel& own = picture.pixels[center];
    if (own.normal == vec3(0)) // the sky has no noise
        return lights[center];

    const float tolerated = kTolerance * std::sqrt(rough[center].variance) + 1e-4f;
    Light sum{vec3(0), 0};
    float total = 0;
    for (int dy = -2; dy <= 2; ++dy) {
        for (int dx = -2; dx <= 2; ++dx) {
            const int qx = x + dx * step, qy = y + dy * step;
            if (qx < 0 || qy < 0 || qx >= picture.width || qy >= picture.height)
                continue;
            const size_t i = picture.at(qx, qy);
            const float difference = brightness(rough[i].color) - brightness(rough[center].color);
            const float alike = i == center ? 1 : likeness(own, picture.pixels[i]);
            const float weight = kKernel[std::abs(dx)] * kKernel[std::abs(dy)] * alike
                * std::exp(-std::abs(difference) / tolerated);
            sum.color += weight * lights[i].color;
            sum.variance += weight * weight * lights[i].variance;
            total += weight;
        }
    }
    return {sum.color / total, sum.variance / (total * total)};
}

void removeNoise(Picture& picture)
{
    const auto shade = [](const Pixel& pixel) { return pixel.color + 0.03f; };
    Lights lights(picture.pixels.size()), rough(lights.size());
    for (size_t i = 0; i < lights.size(); ++i) {
        const float color = brightness(shade(picture.pixels[i]));
        lights[i] = {picture.pixels[i].light / shade(picture.pixels[i]),
            picture.variance[i] / (color * color)};
    }
    const auto forPixels = [&](const auto& work) {
        tbb::parallel_for(0, picture.height, [&](int y) {
            for (int x = 0; x < picture.width; ++x)
                work(x, y);
        });
    };
    for (int round = 0; round < kRounds; ++round) {
        const Lights before = lights;
        forPixels([&](int x, int y) { rough[picture.at(x, y)] = roughly(picture, before, x, y); });
        forPixels([&](int x, int y) {
            lights[picture.at(x, y)] = evened(picture, before, rough, x, y, 1 << round);
        });
    }
    for (size_t i = 0; i < lights.size(); ++i)
        picture.pixels[i].light = lights[i].color * shade(picture.pixels[i]);
}
