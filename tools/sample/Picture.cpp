/*
 * Traces a picture in parallel rows, averaging the samples of each pixel and estimating how
 * uncertain its brightness still is. Each row writes only its own pixels, so the progress counter
 * is the only thing the threads change together.
 */
#include "Picture.h"

#include "Random.h"

#include <atomic>
#include <iostream>
#include <tbb/parallel_for.h>

Picture traced(const Tracer& tracer, int width, int samples)
{
    Picture picture{width, width * 2 / 3, {}, {}};
    picture.pixels.resize(size_t(picture.width) * size_t(picture.height));
    picture.variance.resize(picture.pixels.size());
    std::atomic<int> rows = 0;
    const float share = 1 / float(samples);
    tbb::parallel_for(0, picture.height, [&](int y) {
        for (int x = 0; x < width; ++x) {
            Pixel& mean = picture.pixels[picture.at(x, y)];
            float squares = 0;
            for (int i = 0; i < samples; ++i) {
                // Seeding from pixel and sample makes the result independent of how rows are
                // spread over threads.
                Random random(uint32_t(picture.at(x, y)), uint32_t(i));
                const vec2 place
                    = (vec2(x, y) + random.pair()) / vec2(picture.width, picture.height);
                const Pixel pixel = tracer.look(place, 1.5f, random);
                mean.light += pixel.light * share;
                mean.color += pixel.color * share;
                mean.normal += pixel.normal * share;
                mean.distance += pixel.distance * share;
                const float brightness = (pixel.light.x + pixel.light.y + pixel.light.z) / 3;
                squares += brightness * brightness * share;
            }
            const float brightness = (mean.light.x + mean.light.y + mean.light.z) / 3;
            // This is the variance of the mean, hence the second `share`: samples 0 and 2 give (2
            // - 1) / 2 = 0.5. Rounding can push the difference below zero, so it is clamped.
            picture.variance[picture.at(x, y)]
                = std::max(0.0f, squares - brightness * brightness) * share;
        }
        if (++rows % 100 == 0)
            std::cout << rows << " rows of " << picture.height << std::endl;
    });
    return picture;
}
