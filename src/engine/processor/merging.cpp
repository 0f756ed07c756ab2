#include "processor/merging.h"

#include "layers/MaskValues.h"
#include "layers/partialPictures.h"
#include "picturefiles/Source.h"
#include "pictures/converting.h"
#include "pictures/parts.h"
#include "rendering/RenderQueue.h"

#include <atomic>

using Layers = std::vector<LayerState::Ref>;

// ---- which layers

static bool hasPicture(const LayerState& layer) { return layer.source || layer.isAdjustmentLayer; }

static bool isShown(const LayerState& layer) { return layer.isEnabled && hasPicture(layer); }

static PictureState::Ref withLayers(const PictureState& picture, Layers layers)
{
    auto part = std::make_shared<PictureState>(picture);
    part->layers = std::move(layers);
    part->activeLayer = 0;
    return part;
}

// False for an adjustment layer whose filters all do nothing, which mixes nothing in.
static bool changesPicture(const PictureState& picture, const LayerState& layer)
{
    return layer.source || Program(withLayers(picture, {opaque(layer)})).steps.size() > 1;
}

Merge::Merge(PictureState::Ref whole, const QList<int>& indexes, LeaveState state)
    : picture(std::move(whole))
    , leaveState(state)
{
    const Layers& layers = picture->layers;
    for (int index = 0; index < int(layers.size()); ++index)
        if (indexes.contains(index) && (leaveState != LeaveState::Shown || isShown(*layers[index])))
            merged.push_back(index);
    if (leaveState != LeaveState::Stamped)
        takeInAbovePhotograph();
    if (isUseful())
        place = placeOfResult();
    else
        merged.clear();
}

// What is merged with the photograph stays at the bottom with it. A shown layer among them would
// work on another picture from then on, so it goes in as well.
void Merge::takeInAbovePhotograph()
{
    if (merged.empty() || merged.front() > 0)
        return;
    for (int index = merged.back(); index > 0; --index)
        if (isShown(*picture->layers[index]) && !std::ranges::binary_search(merged, index))
            merged.insert(std::ranges::lower_bound(merged, index), index);
}

bool Merge::isUseful() const
{
    const bool needsTwo = leaveState == LeaveState::All || leaveState == LeaveState::Shown;
    return merged.size() >= (needsTwo ? 2 : 1)
        && std::ranges::any_of(chosen(), [this](const LayerState::Ref& layer) {
               return leaveState == LeaveState::Rasterized
                   ? hasPicture(*layer) && changesPicture(*picture, *layer)
                   : isShown(*layer);
           });
}

int Merge::placeOfResult() const
{
    const int first = merged.front(), last = merged.back();
    if (leaveState == LeaveState::Stamped)
        return last + 1;

    bool liesAmongThem = false;
    for (int index = first; index < last; ++index)
        liesAmongThem
            |= isShown(*picture->layers[index]) && !std::ranges::binary_search(merged, index);
    // A shown layer among them keeps its effect on those that were below it when it stays below.
    return liesAmongThem ? last + 1 - int(merged.size()) : first;
}

Layers Merge::chosen() const
{
    Layers layers;
    for (int index : merged)
        layers.push_back(picture->layers[index]);
    return layers;
}

Layers Merge::upToTop() const
{
    return {picture->layers.begin(), picture->layers.begin() + merged.back() + 1};
}

Layers Merge::below() const
{
    Layers layers = upToTop();
    if (leaveState != LeaveState::Stamped)
        std::erase_if(layers, [all = chosen()](const LayerState::Ref& layer) {
            return std::ranges::find(all, layer) != all.end();
        });
    layers.resize(place);
    return layers;
}

// ---- their light

static Result<cv::Mat> rendered(
    const PictureState& picture, Layers layers, Program::Content content = Program::Everything)
{
    if (std::ranges::none_of(layers, [](const auto& layer) { return isShown(*layer); }))
        return cv::Mat(
            picture.canvasSize.height(), picture.canvasSize.width(), CV_32FC3, cv::Scalar::all(0));
    const RenderAnswer answer = RenderQueue::run({.picture = withLayers(picture, std::move(layers)),
        .appliesCrop = false,
        .content = content,
        .usesCache = false,
        .needsFullPictures = true});
    if (!answer.image)
        return Failure{answer.reason};
    return answer.image->pixels();
}

static bool coversCanvas(const LayerState& layer, const PictureState& picture)
{
    return !layer.source || (!isMoved(layer, picture) && layer.source->isOpaque());
}

bool Merge::coversAll() const
{
    return merged.front() == 0 || std::ranges::any_of(chosen(), [this](const auto& layer) {
        return isShown(*layer) && layer->amount >= 1 && !layer->mask->isUsed()
            && coversCanvas(*layer, *picture) && changesPicture(*picture, *layer);
    });
}

// How much of each pixel these layers leave of what is below them.
static cv::Mat uncovered(const Layers& layers, QRect part, const PictureState& picture)
{
    cv::Mat rest(part.height(), part.width(), CV_32FC1, cv::Scalar(1));
    for (const LayerState::Ref& layer : layers) {
        cv::Mat covered(part.height(), part.width(), CV_32FC1, cv::Scalar(layer->amount));
        if (layer->mask->isUsed())
            covered = covered.mul(maskValues(*layer->mask, part, {}));
        if (!coversCanvas(*layer, picture))
            covered = covered.mul(coverageOfPicture(*layer, part, picture));
        rest = rest.mul(1 - covered);
    }
    return rest;
}

// The color that turns the backdrop into the result when it covers this much. Where the result
// differs by more than that, as beside a blurred layer that lies among the merged ones, it covers
// more.
static VECTORIZED void separateRow(
    const float* below, const float* result, const float* uncovered, float* to, int count)
{
    for (int x = 0; x < count; ++x) {
        const float r = result[3 * x] - below[3 * x], g = result[3 * x + 1] - below[3 * x + 1],
                    b = result[3 * x + 2] - below[3 * x + 2];
        const float most = std::max(std::max(std::abs(r), std::abs(g)), std::abs(b));
        const float cover = std::min(std::max(1 - uncovered[x], most), 1.f);
        const float share = 1 / std::max(cover, 1e-6f);
        to[4 * x] = below[3 * x] + r * share;
        to[4 * x + 1] = below[3 * x + 1] + g * share;
        to[4 * x + 2] = below[3 * x + 2] + b * share;
        to[4 * x + 3] = cover;
    }
}

// A picture that shows what lies below it where its layers leave that uncovered.
static cv::Mat withAlpha(const cv::Mat& colors, const std::function<cv::Mat(QRect part)>& uncovered,
    const cv::Mat& below)
{
    cv::Mat pixels(colors.size(), CV_32FC4);
    forEachPart({0, 0, colors.cols, colors.rows}, 0, {}, [&](QRect part) {
        const cv::Mat rest = uncovered(part);
        for (int y = 0; y < part.height(); ++y) {
            const int row = part.y() + y, column = part.x();
            separateRow(below.ptr<float>(row) + 3 * column, colors.ptr<float>(row) + 3 * column,
                rest.ptr<float>(y), pixels.ptr<float>(row) + 4 * column, part.width());
        }
    });
    return pixels;
}

// ---- the picture

static VECTORIZED float mostBeyondRange(const float* pixel, int channels, int count)
{
    float most = 0;
    for (int x = 0; x < count; ++x, pixel += channels) {
        const float high = std::max(std::max(pixel[0], pixel[1]), pixel[2]);
        const float low = std::min(std::min(pixel[0], pixel[1]), pixel[2]);
        const float share = channels == 4 ? pixel[3] : 1;
        most = std::max(most, std::max(high - 1, -low) * share);
    }
    return most;
}

// Filters above may bring back light beyond white and black.
static bool hasLightBeyondRange(const cv::Mat& pixels)
{
    constexpr float noticed = 1 / 1024.f;
    std::atomic<bool> found = false;
    forEachStrip(pixels, [&](cv::Range rows) {
        for (int y = rows.start; y < rows.end && !found; ++y)
            if (mostBeyondRange(pixels.ptr<float>(y), pixels.channels(), pixels.cols) > noticed)
                found = true;
    });
    return found;
}

static cv::Mat in16Bits(const cv::Mat& pixels)
{
    cv::Mat codes(pixels.size(), CV_MAKETYPE(CV_16U, pixels.channels()));
    forEachStrip(pixels, [&](cv::Range rows) {
        cv::Mat strip = codes.rowRange(rows);
        pixels.rowRange(rows).convertTo(strip, CV_16U, 65535);
    });
    return codes;
}

PictureFile Merge::fileOf(const cv::Mat& pixels) const
{
    PictureFile file;
    file.pixels = hasLightBeyondRange(pixels) ? pixels : in16Bits(pixels);
    file.profile = ColorProfile::working();
    file.info.size = {pixels.cols, pixels.rows};
    file.info.showsScene = showScene(upToTop());
    return file;
}

Result<PictureFile> Merge::rasterized() const
{
    const LayerState::Ref layer = picture->layers[merged.front()];
    Layers layers = layer->source ? Layers() : below(); // an adjustment layer works on these
    layers.push_back(opaque(*layer));
    const bool hasBlackBeside = merged.front() == 0 && isMoved(*layer, *picture);
    const bool isCutOut = !coversCanvas(*layer, *picture) && !hasBlackBeside;
    const auto colors = rendered(*picture, layers, isCutOut ? Program::Uncut : Program::Everything);
    if (!colors)
        return colors.error();
    if (!isCutOut)
        return fileOf(*colors);
    return fileOf(withAlpha(
        *colors, [&](QRect part) { return 1 - coverageOfPicture(*layer, part, *picture); },
        *colors));
}

Result<PictureFile> Merge::pixels() const
{
    if (leaveState == LeaveState::Rasterized)
        return rasterized();

    const auto result = rendered(*picture, upToTop());
    if (!result)
        return result.error();
    if (coversAll())
        return fileOf(*result);

    // A stamped layer lies on the very picture that it shows.
    const auto backdrop = leaveState == LeaveState::Stamped ? result : rendered(*picture, below());
    if (!backdrop)
        return backdrop.error();
    Layers covering = chosen();
    std::erase_if(covering,
        [&](const auto& layer) { return !isShown(*layer) || !changesPicture(*picture, *layer); });
    return fileOf(withAlpha(
        *result, [&](QRect part) { return uncovered(covering, part, *picture); }, *backdrop));
}
