/*
 * Finds lines that seem to continue across a hole by pairing the places where lines meet its edge.
 * lineEnds looks around the hole for clear ends, costBetween rates how well two of them fit, and
 * crossingLines accepts pairs from the cheapest on, as long as isPossible finds no conflict with
 * those already accepted. A cost of 1 stands for a pair that is ruled out, so both cost limits
 * have to stay below it.
 */
#include "retouch/crossingLines.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

#include <numbers>

static constexpr int directions = 64;
static constexpr float mostCost = 0.45f, mostCostBeside = 0.6f;

std::vector<LineEnd> lineEnds(const HoledPicture& picture)
{
    cv::Mat grown;
    cv::dilate(picture.hole, grown, cv::Mat());
    std::vector<cv::Point> ring;
    // The default kernel is 3 by 3, so this is the ring of pixels that touch the hole, corners
    // included.
    cv::findNonZero(grown - picture.hole, ring);
    std::vector<LineEnd> ends(ring.size());
    tbb::parallel_for(size_t(0), ring.size(), [&](size_t i) {
        for (int k = 0; k < directions; ++k) {
            const float angle = float(2 * std::numbers::pi * k / directions);
            LineEnd end{.place = ring[i], .direction = {std::cos(angle), std::sin(angle)}};
            // Only directions that are in the hole 2.5 pixels further on are worth a look.
            if (!picture.isHole(end.place + end.direction * 2.5f))
                continue;
            end.look(picture, 1);
            // Each task writes only its own element, so no lock is needed.
            if (end.clearness > ends[i].clearness)
                ends[i] = end;
        }
        if (ends[i].clearness > 0)
            ends[i].refine(picture, 1);
    });
    std::erase_if(ends, [](const LineEnd& end) { return end.clearness < 2; });
    return ends;
}

static float angleBetween(cv::Point2f a, cv::Point2f b) { return std::atan2(a.cross(b), a.dot(b)); }

static float costBetween(const LineEnd& from, const LineEnd& to, float farthest)
{
    const cv::Point2f way = to.place - from.place;
    if (way.dot(way) < 9 || way.dot(way) > farthest * farthest)
        return 1;
    // Both ends point into the hole, so the second is turned around to follow the way. The two
    // angles are the turns from the first direction to the straight way and from there to the
    // last.
    const float first = angleBetween(from.direction, way), last = angleBetween(way, -to.direction);
    if (std::abs(first) > 0.8f || std::abs(last) > 0.8f)
        return 1;
    // Two straight edges that point at each other from afar are no curve.
    const float usualTurn = (from.bend - to.bend) / 2 * float(cv::norm(way));
    // A total turn above 0.6 needs support from the bends outside. The bend at the far end counts
    // negative, as it is seen in the opposite direction: 0.02 and -0.02 over 30 pixels foresee a
    // turn of 0.6.
    if (std::abs(first + last) > 0.6f && std::abs(first + last - usualTurn) > 0.5f)
        return 1;
    const LineProfile &a = from.profile, b = to.profile.reversed();
    float likeness = 0;
    for (int halves = -2; halves <= 2; ++halves)
        likeness = std::max(likeness, a.likeness(b, halves));
    // An arc with turns of 0.2 and 0.2 pays 0.024 for its angles, a double bend with 0.2 and -0.2
    // pays 0.184. A likeness of 0.9 adds 0.2.
    return 2 * (1 - likeness)
        + 0.2f * float(cv::norm(a.mean - b.mean)) / std::sqrt(a.contrast * b.contrast)
        + 0.2f * std::abs(std::log(a.contrast / b.contrast))
        + (first - last) * (first - last) // a circle costs less than a double bend
        + 0.3f * (first * first + last * last);
}

// How far the ends of two lines are from each other.
static std::pair<float, float> distances(const CrossingLine& line, const CrossingLine& other)
{
    // Lines may be stored in either sense, so the other's ends are swapped if it runs the opposite
    // way.
    const bool isReversed = line.from.direction.dot(other.from.direction) < 0;
    const LineEnd &from = isReversed ? other.to : other.from,
                  &to = isReversed ? other.from : other.to;
    return {
        float(cv::norm(line.from.place - from.place)), float(cv::norm(line.to.place - to.place))};
}

static bool isPossible(const CrossingLine& line, const std::vector<CrossingLine>& chosen)
{
    bool isBesideAnother = false; // a stem has two edges, of which one may be less clear
    for (const CrossingLine& other : chosen) {
        const auto [first, last] = distances(line, other);
        if (std::min(first, last) < 2.5f)
            return false;
        // Distances of 5 and 6 count as beside, 5 and 7.5 do not, as the gap changes too much.
        isBesideAnother |= std::max(first, last) < 8 && std::abs(first - last) < 2;
    }
    return line.cost < mostCost || isBesideAnother;
}

std::vector<CrossingLine> crossingLines(const HoledPicture& picture)
{
    cv::Mat depths;
    cv::distanceTransform(picture.hole, depths, cv::DIST_L2, 3);
    double depth;
    // For a stroke 20 pixels wide the depth is about 10, so ends more than 50 pixels apart are not
    // paired.
    cv::minMaxLoc(depths, nullptr, &depth);

    // Who paints along a wire wants to be rid of it.
    const float farthest = float(5 * depth);
    const std::vector<LineEnd> ends = lineEnds(picture);
    std::vector<CrossingLine> all, chosen;
    for (size_t i = 0; i < ends.size(); ++i)
        for (size_t k = 0; k < i; ++k)
            if (const float cost = costBetween(ends[i], ends[k], farthest); cost < mostCostBeside)
                all.push_back({ends[i], ends[k], cost});
    // The choice below depends on this order: an accepted line blocks later ones that share an end
    // with it.
    std::ranges::sort(all, {}, &CrossingLine::cost);
    for (const CrossingLine& line : all)
        if (isPossible(line, chosen))
            chosen.push_back(line);
    return chosen;
}

bool CrossingLine::meets(const CrossingLine& other) const
{
    // The other's ends must lie on different sides of the straight way between this line's ends.
    // Asked both ways, this tells whether the two ways cross; merely touching does not count.
    const auto parts = [](const CrossingLine& line, const CrossingLine& ends) {
        const cv::Point2f start = line.from.place, way = line.to.place - start;
        return way.cross(ends.from.place - start) * way.cross(ends.to.place - start) < 0;
    };
    return parts(*this, other) && parts(other, *this);
}
