#include "merging/Movement.h"

#include "merging/PictureParts.h"
#include "merging/equalTones.h"
#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>
#include <tbb/parallel_invoke.h>

constexpr double aligned = 0.5; // likeness from which on a frame counts as aligned

// A frame at full size, then reduced so that a pixel stands for many.
struct Scale {
    cv::Mat pixels;
    int step = 1; // pixels of the frame for one here
};
using Scales = std::vector<Scale>;

static cv::Mat reduced(const cv::Mat& pixels, int step)
{
    const cv::Size size(pixels.cols / step, pixels.rows / step);
    cv::Mat small;
    cv::resize(
        pixels({0, 0, size.width * step, size.height * step}), small, size, 0, 0, cv::INTER_AREA);
    return small;
}

static Scales scalesOf(const cv::Mat& pixels)
{
    constexpr int small = 750, smallest = 250;
    const int step = std::max(1, qRound(double(std::max(pixels.cols, pixels.rows)) / small));
    Scales scales{{pixels, 1}};
    if (step > 1)
        scales.push_back({reduced(pixels, step), step});
    while (std::max(scales.back().pixels.cols, scales.back().pixels.rows) > smallest)
        scales.push_back({reduced(scales.back().pixels, 2), scales.back().step * 2});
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

// Likeness 0 if there is none that a hand or a tripod could make.
static Movement movementBetween(const Side& from, const Side& to)
{
    const cv::Size size = from.scales[0].pixels.size();
    const double farthest = std::max(size.width, size.height) / 4.;
    Movement movement{coarseMovement(from, to), 0};
    for (int i = int(from.scales.size()) - 1; i >= 0; --i) {
        const auto& [pixels, step] = from.scales[i];
        const PictureParts parts(pixels, from.tones);
        double change = farthest, likeness = 0;
        for (int round = 0; round < 6 && change > 0.1 * step; ++round) {
            const auto comparison
                = parts.compare(to.scales[i].pixels, atScale(movement.toFrame, step), to.tones);
            likeness = comparison.likeness;
            const auto found = fitMovement(comparison.matches, pixels.size());
            if (i > 0 || from.scales.size() == 1) // noise makes frames differ at full size
                movement.likeness = found ? comparison.likeness : 0;
            if (!found)
                break;
            const QTransform before = std::exchange(movement.toFrame, atScale(*found, 1. / step));
            if (largestWay(movement.toFrame, size) > farthest)
                return {{}, 0};
            change = largestWay(before.inverted() * movement.toFrame, size);
        }
        // Soft light without any detail lies over itself nearly everywhere.
        if (i == 0 && !movement.toFrame.isIdentity()
            && 1 - likeness
                > 0.95 * (1 - parts.compare(to.scales[0].pixels, {}, to.tones).likeness))
            movement.toFrame = {};
    }
    return movement;
}

static Movement movementBetween(const std::vector<Scales>& scales, int from, int to)
{
    const auto small = [&](int frame) { return scales[frame][scales[frame].size() > 1].pixels; };
    const EqualTones tones = equalTones(small(std::min(from, to)), small(std::max(from, to)));
    return movementBetween({scales[from], from < to ? tones.ofDarker : tones.ofBrighter},
        {scales[to], from < to ? tones.ofBrighter : tones.ofDarker});
}

// Over the nearest frame on the way to the reference that shows the same scene.
static Movement movementOverNeighbors(int frame, int reference, const std::vector<Scales>& scales,
    const std::vector<Movement>& movements)
{
    const int direction = frame < reference ? 1 : -1;
    Movement found{{}, 0};
    for (int i = frame + direction; i != reference + direction; i += direction) {
        if (movements[i].likeness < aligned)
            continue;
        const Movement way = movementBetween(scales, i, frame);
        found.likeness = std::max(found.likeness, std::min(way.likeness, movements[i].likeness));
        if (way.likeness >= aligned) {
            found.toFrame = movements[i].toFrame * way.toFrame;
            break;
        }
    }
    return found;
}

// Frames far apart have hardly a pixel in common that is neither black nor clipped, so that each
// one is compared with its neighbor.
std::vector<Movement> movementsOnto(
    int reference, const std::vector<cv::Mat>& frames, std::stop_token stop)
{
    const int count = int(frames.size());
    std::vector<Scales> scales(count);
    tbb::parallel_for(0, count, [&](int i) { scales[i] = scalesOf(frames[i]); });

    std::vector<Movement> movements(count);
    const auto follow = [&](int frame) {
        if (!stop.stop_requested())
            movements[frame] = movementOverNeighbors(frame, reference, scales, movements);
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
