#include "merging/Movement.h"

#include "merging/PictureParts.h"
#include "merging/equalTones.h"
#include "merging/reducedFrame.h"
#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>
#include <tbb/parallel_invoke.h>

// Likeness from which on a frame counts as aligned, and from which on nobody doubts it.
constexpr double aligned = 0.5, surelyAligned = 0.9;

// A frame at full size, then reduced so that a pixel stands for many.
struct Scale {
    cv::Mat pixels;
    int step = 1; // pixels of the frame for one here
};
using Scales = std::vector<Scale>;

static Scales scalesOf(const cv::Mat& pixels, const cv::Mat& reduced)
{
    constexpr int smallest = 250, narrowest = 12;
    Scales scales{{pixels, 1}};
    Scale next{reduced, reductionFor(pixels)};
    while (std::max(next.pixels.cols, next.pixels.rows) > smallest
        && std::min(next.pixels.cols, next.pixels.rows) >= 2 * narrowest) {
        next = {reducedFrame(next.pixels, 2), 2 * next.step};
        scales.push_back(next);
    }
    return scales;
}

// Brightness against the surroundings, which is much the same in all exposures; 0 where a frame is
// black.
static cv::Mat localContrast(const cv::Mat& pixels, const LightCurve& tones)
{
    const auto [light, seen] = seenLight(readTile(pixels, {0, 0, pixels.cols, pixels.rows}), tones);
    const auto mean = [&](const cv::Mat& plane) {
        cv::Mat sum, count;
        cv::boxFilter(plane.mul(seen), sum, -1, {15, 15});
        cv::boxFilter(seen, count, -1, {15, 15});
        return cv::Mat(sum / (count + 1e-3));
    };
    const cv::Mat contrast = (light - mean(light)).mul(seen);
    cv::Mat deviation;
    cv::sqrt(mean(contrast.mul(contrast)) + 1e-4, deviation);
    return contrast / deviation;
}

static QTransform atScale(const QTransform& transform, double step)
{
    return QTransform::fromScale(step, step) * transform
        * QTransform::fromScale(1 / step, 1 / step);
}

// The way that the farthest corner moves.
static double largestWay(const QTransform& transform, cv::Size size)
{
    double largest = 0;
    for (const QPointF corner : {QPointF(0, 0), QPointF(size.width, 0), QPointF(0, size.height),
             QPointF(size.width, size.height)}) {
        const QPointF way = transform.map(corner) - corner;
        largest = std::max(largest, std::hypot(way.x(), way.y()));
    }
    return largest;
}

// A frame, and the tones in which it is compared.
struct Side {
    const Scales& scales;
    const LightCurve& tones;
};

static QTransform coarseMovement(const Side& from, const Side& to)
{
    const int step = from.scales.back().step;
    const cv::Point2d way = cv::phaseCorrelate(localContrast(from.scales.back().pixels, from.tones),
        localContrast(to.scales.back().pixels, to.tones));
    return QTransform::fromTranslate(way.x * step, way.y * step);
}

// A movement as one scale shows it, beginning with what is known. Nothing if it is farther than
// allowed.
static std::optional<Movement> refined(
    Movement movement, const Side& from, const Side& to, int scale, double farthest)
{
    const auto& [pixels, step] = from.scales[scale];
    const cv::Size size = from.scales[0].pixels.size();
    const PictureParts parts(pixels, from.tones);
    double change = farthest, likeness = 0;
    for (int round = 0; round < 6 && change > 0.1 * step; ++round) {
        const auto comparison
            = parts.compare(to.scales[scale].pixels, atScale(movement.toFrame, step), to.tones);
        likeness = comparison.likeness;
        const auto found = fitMovement(comparison.matches, pixels.size());
        if (scale > 0 || from.scales.size() == 1) // noise makes frames differ at full size
            movement.likeness = found ? comparison.likeness : 0;
        if (!found)
            break;
        const QTransform before = std::exchange(movement.toFrame, atScale(*found, 1. / step));
        if (largestWay(movement.toFrame, size) > farthest)
            return {};
        change = largestWay(before.inverted() * movement.toFrame, size);
    }
    // Soft light without any detail lies over itself nearly everywhere.
    if (scale == 0 && !movement.toFrame.isIdentity()
        && 1 - likeness > 0.95 * (1 - parts.compare(to.scales[0].pixels, {}, to.tones).likeness))
        movement.toFrame = {};
    return movement;
}

// Likeness 0 if there is none that a hand or a tripod could make.
static Movement movementBetween(const Side& from, const Side& to)
{
    const int smallest = int(from.scales.size()) - 1, largest = std::min(1, smallest);
    // On a tripod, or nearly, there is no need to look farther away.
    auto movement = refined({{}, 0}, from, to, largest, from.scales[largest].step);
    const cv::Size size = from.scales[0].pixels.size();
    const double farthest = std::max(size.width, size.height) / 4.;
    if (!movement || movement->likeness < surelyAligned) {
        movement = Movement{coarseMovement(from, to), 0};
        for (int scale = smallest; scale > 0 && movement; --scale)
            movement = refined(*movement, from, to, scale, farthest);
    }
    if (movement)
        movement = refined(*movement, from, to, 0, farthest);
    return movement.value_or(Movement{{}, 0});
}

// A frame, ready to be compared with its neighbors.
struct Exposure {
    Scales scales;
    ToneCounts tones;
};

static Movement movementBetween(const std::vector<Exposure>& exposures, int from, int to)
{
    const EqualTones tones
        = equalTones(exposures[std::min(from, to)].tones, exposures[std::max(from, to)].tones);
    return movementBetween({exposures[from].scales, from < to ? tones.ofDarker : tones.ofBrighter},
        {exposures[to].scales, from < to ? tones.ofBrighter : tones.ofDarker});
}

// Over the nearest frame on the way to the reference that shows the same scene.
static Movement movementOverNeighbors(int frame, int reference,
    const std::vector<Exposure>& exposures, const std::vector<Movement>& movements)
{
    const int direction = frame < reference ? 1 : -1;
    Movement found{{}, 0};
    for (int i = frame + direction; i != reference + direction; i += direction) {
        if (movements[i].likeness < aligned)
            continue;
        const Movement way = movementBetween(exposures, i, frame);
        found.likeness = std::max(found.likeness, std::min(way.likeness, movements[i].likeness));
        if (way.likeness >= aligned) {
            found.toFrame = movements[i].toFrame * way.toFrame;
            break;
        }
    }
    return found;
}

// Narrower strips show nothing that could be found again, and OpenCV moves no longer ones.
static bool canBeAligned(const cv::Mat& reduced)
{
    constexpr int narrowest = 18, longest = 32766;
    return std::min(reduced.cols, reduced.rows) >= narrowest
        && std::max(reduced.cols, reduced.rows) <= longest;
}

// Frames far apart have hardly a pixel in common that is neither black nor clipped, so that each
// one is compared with its neighbor.
std::vector<Movement> movementsOnto(int reference, const std::vector<cv::Mat>& frames,
    const std::vector<cv::Mat>& reducedFrames, std::stop_token stop)
{
    const int count = int(frames.size());
    if (!canBeAligned(reducedFrames[reference]))
        return std::vector<Movement>(count);
    std::vector<Exposure> exposures(count);
    tbb::parallel_for(0, count, [&](int i) {
        exposures[i] = {scalesOf(frames[i], reducedFrames[i]), tonesOf(reducedFrames[i])};
    });

    std::vector<Movement> movements(count);
    const auto follow = [&](int frame) {
        if (!stop.stop_requested())
            movements[frame] = movementOverNeighbors(frame, reference, exposures, movements);
    };
    tbb::parallel_invoke(
        [&] {
            for (int i = reference - 1; i >= 0; --i)
                follow(i);
        },
        [&] {
            for (int i = reference + 1; i < count; ++i)
                follow(i);
        });
    return stop.stop_requested() ? std::vector<Movement>() : movements;
}
