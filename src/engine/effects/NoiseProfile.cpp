#include "effects/NoiseProfile.h"

#include "light/Wavelets.h"

#include <tbb/parallel_for.h>

#include <algorithm>
#include <limits>
#include <vector>

static constexpr int blockSide = 32, measuredLevels = 4;
static constexpr size_t brightnessSteps
    = std::tuple_size_v<decltype(NoiseProfile::Plane::deviation)>;

// The coarseness that noise can have at each level; more is structure of the picture.
static constexpr float coarsest[3][measuredLevels]
    = {{1, 2.5f, 3, 3.2f}, {1, 5, 8, 9}, {1, 5, 8, 9}};

VECTORIZED void splitLuma(Tile& tile)
{
    forEachPixel(tile, [](Color c) {
        const LumaSplit s = split(c);
        return Color{s.y, s.u, s.v};
    });
}

VECTORIZED void joinLuma(Tile& tile)
{
    forEachPixel(tile, [](Color c) { return joined({c.r, c.g, c.b}); });
}

namespace {
struct Block {
    float brightness = 0;
    float energy[3][measuredLevels]{}; // as if the noise were white
};
}

static std::vector<Block> blocksOf(const Tile& sample)
{
    Tile tile = sample.clone();
    splitLuma(tile);
    const int columns = tile.width() / blockSide, rows = tile.height() / blockSide;
    std::vector<Block> blocks(columns * rows);
    const auto forEachBlock = [&](int side, auto work) {
        for (int i = 0; i < columns * rows; ++i)
            work(blocks[i], cv::Rect(i % columns * side, i / columns * side, side, side));
    };
    forEachBlock(blockSide, [&](Block& block, cv::Rect area) {
        block.brightness = float(cv::mean(tile.planes[0](area))[0]);
    });
    changeDetails(tile.planes, {}, 1, measuredLevels,
        [&](const WaveletLevel& level, std::span<cv::Mat> details, auto) {
            const int side = int(blockSide * level.distance) >> level.number;
            forEachBlock(side, [&](Block& block, cv::Rect area) {
                for (int plane = 0; plane < 3; ++plane)
                    block.energy[plane][level.number]
                        = float(cv::norm(details[plane](area), cv::NORM_L2SQR)
                            / (area.area() * level.noise * level.noise));
            });
        });
    return blocks;
}

// The share of a picture that surely has no structure.
static float lowTenth(std::vector<float>& values)
{
    const auto tenth = values.begin() + values.size() / 10;
    std::nth_element(values.begin(), tenth, values.end());
    return *tenth;
}

static constexpr float unknown = std::numeric_limits<float>::infinity();

// Noise changes little from one step of brightness to the next. Where it seems to grow, the picture
// has structure everywhere.
static void follow(float known, float& noise)
{
    noise = noise == unknown ? known : std::min(noise, 1.5f * known);
}

static void followNeighbors(std::array<float, brightnessSteps>& noise)
{
    for (size_t i = 1; i < brightnessSteps; ++i)
        follow(noise[i - 1], noise[i]);
    for (size_t i = brightnessSteps - 1; i > 0; --i)
        follow(noise[i], noise[i - 1]);
}

static size_t stepOf(const Block& block)
{
    return std::clamp(int(block.brightness * brightnessSteps), 0, int(brightnessSteps) - 1);
}

static NoiseProfile::Plane noiseOfPlane(const std::vector<Block>& blocks, int plane, float blotches)
{
    NoiseProfile::Plane noise;
    if (blocks.empty())
        return noise;
    std::vector<float> energies[brightnessSteps];
    for (const Block& block : blocks)
        energies[stepOf(block)].push_back(block.energy[plane][0]);
    for (size_t step = 0; step < brightnessSteps; ++step)
        noise.deviation[step]
            = energies[step].size() > std::min<size_t>(16, blocks.size() / brightnessSteps)
            ? std::sqrt(lowTenth(energies[step]))
            : unknown;
    followNeighbors(noise.deviation);

    // The deviation that the quietest tenth of a picture shows when its noise has a deviation of 1.
    constexpr float lowOfNoise[measuredLevels] = {0.92f, 0.9f, 0.84f, 0.77f};
    for (int level = 1; level < measuredLevels; ++level) {
        std::vector<float> ratios;
        for (const Block& block : blocks) {
            const float fine = noise.deviation[stepOf(block)];
            ratios.push_back(fine > 0 ? block.energy[plane][level] / (fine * fine) : 1);
        }
        const float most = coarsest[plane][level] * (plane > 0 && level > 1 ? blotches : 1);
        noise.coarseness[level] = std::clamp(
            std::sqrt(lowTenth(ratios)) * lowOfNoise[0] / lowOfNoise[level], 1.f, most);
    }
    noise.coarseness[4] = noise.coarseness[3];
    for (float& deviation : noise.deviation)
        deviation /= lowOfNoise[0];
    return noise;
}

NoiseProfile measuredNoise(std::span<const Tile> fullSizeSamples, float blotches)
{
    std::vector<std::vector<Block>> found(fullSizeSamples.size());
    tbb::parallel_for(
        size_t(0), found.size(), [&](size_t i) { found[i] = blocksOf(fullSizeSamples[i]); });

    std::vector<Block> blocks;
    for (const std::vector<Block>& some : found)
        std::copy_if(some.begin(), some.end(), std::back_inserter(blocks), [](const Block& block) {
            const bool isCut
                = block.brightness < 0.03f || block.brightness > 0.9f; // noise is clipped there
            return !isCut && block.energy[0][0] > 1e-8f; // a painted area has no noise
        });

    NoiseProfile noise;
    for (int plane = 0; plane < 3; ++plane)
        noise.planes[plane] = noiseOfPlane(blocks, plane, blotches);
    return noise;
}
