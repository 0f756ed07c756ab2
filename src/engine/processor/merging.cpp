#include "processor/merging.h"

#include "layers/MaskValues.h"
#include "pictures/Source.h"
#include "pictures/parts.h"
#include "rendering/Run.h"

static PictureState::Ref withLayers(
    const PictureState& picture, std::vector<LayerState::Ref> layers)
{
    auto part = std::make_shared<PictureState>(picture);
    part->layers = std::move(layers);
    part->activeLayer = 0;
    return part;
}

// How much of each pixel these layers leave of what is below them.
static cv::Mat uncovered(const std::vector<LayerState::Ref>& layers, QRect part, const Grid& grid)
{
    cv::Mat rest(part.height(), part.width(), CV_32FC1, cv::Scalar(1));
    for (const LayerState::Ref& layer : layers) {
        if (!layer->isEnabled)
            continue;
        cv::Mat covered(part.height(), part.width(), CV_32FC1, cv::Scalar(layer->amount));
        if (layer->mask->isUsed())
            covered = covered.mul(maskValues(*layer->mask, part, grid.toCanvas));
        if (layer->source) {
            Tile tile;
            tile.origin = part.topLeft();
            tile.planes.fill(covered);
            covered = covered.mul(layer->source->coverage(
                tile, grid.toCanvas * canvasToPicture(*layer, grid.place.pictureSize)));
        }
        rest = rest.mul(1 - covered);
    }
    return rest;
}

// The color that a cover of this strength needs to turn the backdrop into the result.
static VECTORIZED void writeRow(
    const Tile& below, const Tile& result, const float* uncovered, int y, quint16* to, int count)
{
    const auto code = [](float x) { return quint16(int(clamped(x) * 65535 + 0.5f)); };
    for (int channel = 0; channel < 3; ++channel) {
        const float *b = below.row(channel, y), *r = result.row(channel, y);
        for (int x = 0; x < count; ++x) {
            const float cover = std::max(1 - uncovered[x], 1e-4f);
            to[4 * x + channel] = code(b[x] + (r[x] - b[x]) / cover);
        }
    }
    for (int x = 0; x < count; ++x)
        to[4 * x + 3] = code(1 - uncovered[x]);
}

PictureFile mergedLayers(
    const PictureState& picture, const std::vector<int>& indexes, bool staysAboveThem)
{
    const int lowest = *std::min_element(indexes.begin(), indexes.end());
    const std::vector<LayerState::Ref> below(
        picture.layers.begin(), picture.layers.begin() + lowest);
    std::vector<LayerState::Ref> merged;
    for (int index = lowest; index < int(picture.layers.size()); ++index)
        if (std::find(indexes.begin(), indexes.end(), index) != indexes.end())
            merged.push_back(picture.layers[index]);
    std::vector<LayerState::Ref> all = below;
    all.insert(all.end(), merged.begin(), merged.end());

    const Program belowProgram(withLayers(picture, below)), allProgram(withLayers(picture, all));
    const Grid grid(picture, {1, 1});
    RenderCache cache(1 << 30);
    Run belowRun(belowProgram, cache, {}), allRun(allProgram, cache, {});
    belowRun.prepare();
    allRun.prepare();

    PictureFile file;
    file.profile = ColorProfile::working();
    file.info.size = picture.canvasSize;
    file.pixels.create(picture.canvasSize.height(), picture.canvasSize.width(), CV_16UC4);
    const int reach = std::max(belowRun.remainingReach(grid), allRun.remainingReach(grid));
    forEachPart(grid.rect(), reach, {}, [&](QRect part) {
        const Tile result = allRun.finishedTile(grid, part).inside(part);
        const Tile backdrop = below.empty() || staysAboveThem
            ? result
            : belowRun.finishedTile(grid, part).inside(part);
        const cv::Mat rest = below.empty()
            ? cv::Mat(part.height(), part.width(), CV_32FC1, cv::Scalar(0))
            : uncovered(merged, part, grid);
        for (int y = 0; y < part.height(); ++y)
            writeRow(backdrop, result, rest.ptr<float>(y), y,
                file.pixels.ptr<quint16>(part.y() + y) + 4 * part.x(), part.width());
    });
    return file;
}
