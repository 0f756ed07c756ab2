/*
 * Draws lines through a hole by continuing what lies beside them on both sides. A Ribbon splits
 * the surroundings of a line into lanes that run along its course, and measures where they meet
 * the hole and how far outside they stay steady. Its draw method finds two places outside for a
 * hole pixel, samples both and blends them into a Drawing shared by all lines. Finally drawLines
 * writes the weighted means into the picture and returns the part of the hole that is still to be
 * filled.
 */
#include "retouch/drawingLines.h"

#include "light/forRows.h"
#include "retouch/LineCourse.h"

#include <opencv2/imgproc.hpp>

using Shade = HoledPicture::Shade;

// ---- what lies along a line

namespace {

// What lies at one distance from a line, all the way.
struct Lane {
    int begin = 0, end = 0; // the last known pixels before and after the hole
    Shade difference{}; // between what is known before and after

    // With a course of 60 pixels and a hole from 20 to 39, begin is 18 and end 41, which is known.
    // A lane that starts in the hole gets -2, and one that never meets it gets an end of 61; both
    // count as unknown.
    bool isKnown(const LineCourse& course) const { return begin > 0 && end < course.length() - 1; }
};

// What several lines have drawn.
struct Drawing {
    cv::Rect area; // of the picture
    // Both buffers take their size from area, so area has to stay declared before them.
    cv::Mat shades{area.size(), CV_32FC3, cv::Scalar::all(0)};
    cv::Mat weights{area.size(), CV_32FC1, cv::Scalar::all(0)};
};

// Where a pixel beside a line takes its shade from.
struct Spot {
    cv::Point2f before, after; // places outside the hole
    float share = 0; // of the way through the hole
    int lane = 0;
    float weight = 0; // less far from the line
};

}

static Lane laneAt(const HoledPicture& picture, const LineCourse& course, int across, float size)
{
    Lane lane{.end = course.length() - 1};
    const auto isHole
        = [&](int along) { return picture.isHole(course.at(float(along), float(across))); };
    while (lane.begin < course.length() && !isHole(lane.begin))
        ++lane.begin;
    while (lane.end > lane.begin && !isHole(lane.end))
        --lane.end;
    // The loops stop on the first and last hole pixel, so two steps back leave out the one right
    // beside the hole.
    lane.begin -= 2; // what lies at the very edge may be soft
    lane.end += 2;

    for (const int step : {-1, 1}) {
        Shade sum, shade;
        int count = 0;
        for (int i = 0; i < cvRound(size * 4); ++i) {
            const int along = (step < 0 ? lane.begin : lane.end) + i * step;
            if (picture.readShade(course.at(float(along), float(across)), shade)) {
                sum += shade;
                ++count;
            }
        }
        // The step is also the sign: the mean before is subtracted and the mean after added. Means
        // of 0.4 and 0.5 give 0.1.
        lane.difference += sum * (float(step) / float(std::max(count, 1)));
    }
    return lane;
}

static std::vector<Lane> lanesOf(
    const HoledPicture& picture, const LineCourse& course, float size, int reach)
{
    std::vector<Lane> lanes, soft;
    for (int i = -reach; i <= reach; ++i)
        lanes.push_back(laneAt(picture, course, i, size));
    // The means are read from lanes and written to soft, so that no smoothed value enters the next
    // one. Only the differences are smoothed, which avoids streaks along the line; begin and end
    // stay exact for each lane.
    soft = lanes;
    const int blur = std::max(1, reach / 4);
    for (int i = 0; i <= 2 * reach; ++i) {
        const int begin = std::max(0, i - blur), end = std::min(2 * reach, i + blur) + 1;
        soft[i].difference = {};
        for (int k = begin; k < end; ++k)
            soft[i].difference += lanes[k].difference / float(end - begin);
    }
    return soft;
}

// For how many pixels a line goes on outside as it meets the hole, before it or after it.
static float steadyLength(const HoledPicture& picture, const LineCourse& course,
    const std::vector<Lane>& lanes, float size, float contrast, int step)
{
    const int reach = int(lanes.size()) / 2, near = reach;
    int length = course.length();
    for (int across = -near; across <= near; ++across) {
        const Lane& lane = lanes[reach + across];
        Shade first, shade;
        int count = 0, i = 0;
        for (; i < length; ++i) {
            const int along = (step < 0 ? lane.begin : lane.end) + i * step;
            if (along < 0 || along >= course.length())
                break;
            if (!picture.readShade(course.at(float(along), float(across)), shade))
                continue;
            // The first pixels, two sizes long, give the mean that later ones are compared with.
            // At size 4 and contrast 0.3, the walk ends where a shade is more than 0.18 away from
            // the mean of the first 8.
            if (float(i) < size * 2) {
                first += shade;
                ++count;
            } else if (count && float(cv::norm(shade - first / float(count))) > 0.6f * contrast)
                break;
        }
        // The next lane goes no further than this, so the shortest one decides for the whole
        // ribbon.
        length = i;
    }
    // The lower bound also holds when a lane ends at once, so the length is never zero.
    return std::max(float(length - 2), size * 2);
}

namespace {

// A line with what lies close beside it, on its way through the hole.
class Ribbon {
public:
    Ribbon(const HoledPicture& picture, const CrossingLine& line, float size)
        : m_picture(picture)
        , m_course(line, size)
        , m_reach(cvRound(size * 2))
        , m_lanes(lanesOf(picture, m_course, size, m_reach))
    {
        // The weaker end sets the limit for both, which makes the test for steadiness stricter.
        const float contrast = std::min(line.from.profile.contrast, line.to.profile.contrast);
        m_before = steadyLength(picture, m_course, m_lanes, size, contrast, -1);
        m_after = steadyLength(picture, m_course, m_lanes, size, contrast, 1);
    }

    void draw(Drawing& drawing) const;

private:
    cv::Rect bounds() const; // in the picture
    int nearestTo(cv::Point2f pixel) const;
    Spot spotAt(cv::Point2f pixel) const;
    Shade shadeAt(const Spot& spot, Shade before, Shade after) const;

    const HoledPicture& m_picture;
    LineCourse m_course;
    int m_reach; // pixels to each side
    // Built from m_course and m_reach, so it has to stay declared after them.
    std::vector<Lane> m_lanes;
    float m_before, m_after; // pixels that are known to be steady
};

}

cv::Rect Ribbon::bounds() const
{
    const std::vector<cv::Point> points(m_course.places.begin(), m_course.places.end());
    const cv::Rect box = cv::boundingRect(points);
    const cv::Size more(2 * m_reach, 2 * m_reach);
    return cv::Rect(box.tl() - cv::Point(m_reach, m_reach), box.size() + more)
        & cv::Rect({}, m_picture.hole.size());
}

int Ribbon::nearestTo(cv::Point2f pixel) const // -1 when all are too far away
{
    int nearest = -1;
    float least = float(m_reach);
    for (int i = 0; i < m_course.length();) {
        const float distance = float(cv::norm(m_course.places[i] - pixel));
        if (distance < least) {
            least = distance;
            nearest = i;
        }
        // A step along the course changes the distance by at most a pixel, if its places lie no
        // further apart than that. At distance 30 with a least of 8, the next 22 places can be
        // passed over.
        i += std::max(1, int(distance - least)); // none between can be nearer
    }
    return nearest;
}

// Back and forth within the length that is known.
static float mirrored(float beyond, float length)
{
    // With a length of 10, 13 beyond gives 7 and 25 gives 5, so the texture turns around without a
    // jump. The length must be above zero, which spotAt ensures by asking isKnown first.
    const float part = std::fmod(std::max(beyond, 0.f), 2 * length);
    return part < length ? part : 2 * length - part;
}

Spot Ribbon::spotAt(cv::Point2f pixel) const
{
    const int nearest = m_picture.isHole(pixel) ? nearestTo(pixel) : -1;
    if (nearest < 0)
        return {};
    const cv::Point2f right = m_course.rights[nearest], offset = pixel - m_course.places[nearest];
    // As right is the direction turned by a quarter, this cross product is the part of the offset
    // that lies along the line.
    const float across = offset.dot(right), along = float(nearest) + offset.cross(right);
    const int index = std::clamp(cvRound(across) + m_reach, 0, 2 * m_reach);
    const Lane& lane = m_lanes[index];
    if (!lane.isKnown(m_course))
        return {};
    const float begin = float(lane.begin), end = float(lane.end);
    // A pixel 7 beyond begin takes its shade from 7 before it. The smaller of the two lengths
    // keeps the place on the course and within what is steady.
    const float back = mirrored(along - begin, std::min(begin, m_before));
    const float ahead
        = mirrored(end - along, std::min(float(m_course.length() - 1) - end, m_after));
    // With a reach of 8, the weight is 1 on the line and 0.25 at 4.5 pixels from it. It stays
    // above zero for valid spots, so zero can mark a pixel without one.
    const float closeness = 1 - std::abs(across) / float(m_reach + 1);
    return {.before = m_course.at(begin - back, across),
        .after = m_course.at(end + ahead, across),
        .share = std::clamp((along - begin) / (end - begin), 0.f, 1.f),
        .lane = index,
        .weight = closeness * closeness};
}

// What comes from one side slowly takes on the colors of the other, and gives way near the middle.
Shade Ribbon::shadeAt(const Spot& spot, Shade before, Shade after) const
{
    const Shade difference = m_lanes[spot.lane].difference;
    // The side with the longer steady part is used for more of the way: 30 before and 10 after
    // give 0.75, cut to 0.7. Within these limits the blend, 0.4 wide, starts and ends inside the
    // hole.
    const float middle = std::clamp(m_before / (m_before + m_after), 0.3f, 0.7f);
    const float mix = std::clamp((spot.share - middle) / 0.4f + 0.5f, 0.f, 1.f);
    const float soft = mix * mix * (3 - 2 * mix);
    // Both sides are corrected towards each other by the same difference, so that their colors
    // agree as they blend. At share 0 only the unchanged shade from before remains, at 1 only the
    // one from after.
    return (before + difference * spot.share) * (1 - soft)
        + (after - difference * (1 - spot.share)) * soft;
}

void Ribbon::draw(Drawing& drawing) const
{
    const cv::Rect part = bounds() & drawing.area;
    if (part.empty())
        return;
    // These are views into the shared drawing, so what is added below joins what earlier lines
    // left there.
    cv::Mat shades = drawing.shades(part - drawing.area.tl());
    cv::Mat weights = drawing.weights(part - drawing.area.tl());
    std::vector<Spot> spots(part.area());
    cv::Mat fromBefore(part.size(), CV_32FC2), fromAfter(part.size(), CV_32FC2);
    forRows(part.height, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < part.width; ++x) {
                // The places are gathered first because remap samples them all in one call. Pixels
                // without a spot get (0, 0) and are skipped later by their weight.
                const Spot spot = spotAt(part.tl() + cv::Point(x, y));
                spots[size_t(y) * part.width + x] = spot;
                fromBefore.at<cv::Point2f>(y, x) = spot.before;
                fromAfter.at<cv::Point2f>(y, x) = spot.after;
            }
    });
    cv::Mat before, after;
    cv::remap(m_picture.pixels, before, fromBefore, {}, cv::INTER_CUBIC, cv::BORDER_REFLECT);
    cv::remap(m_picture.pixels, after, fromAfter, {}, cv::INTER_CUBIC, cv::BORDER_REFLECT);
    forRows(part.height, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < part.width; ++x) {
                const Spot& spot = spots[size_t(y) * part.width + x];
                if (spot.weight <= 0)
                    continue;
                const Shade shade = shadeAt(spot, Shade(before.at<cv::Vec3w>(y, x)) / 65535,
                    Shade(after.at<cv::Vec3w>(y, x)) / 65535);
                shades.at<Shade>(y, x) += shade * spot.weight;
                weights.at<float>(y, x) += spot.weight;
            }
    });
}

cv::Mat drawLines(
    cv::Mat& pixels, const cv::Mat& hole, const std::vector<CrossingLine>& lines, float size)
{
    Drawing drawing{.area = cv::boundingRect(hole)};
    const HoledPicture picture{pixels, hole};
    for (const CrossingLine& line : lines)
        Ribbon(picture, line, size).draw(drawing);

    // This part shares its memory with pixels, which change only now that all lines are drawn; so
    // every ribbon has read the picture as it was passed in.
    cv::Mat part = pixels(drawing.area), rest = hole.clone();
    forRows(part.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < part.cols; ++x)
                if (const float weight = drawing.weights.at<float>(y, x); weight > 0) {
                    // One factor divides by the weights and returns to 16 bits. Where lines with
                    // weights 1 and 0.25 overlap, the first makes up 80 percent of the shade.
                    const Shade shade = drawing.shades.at<Shade>(y, x) * (65535 / weight);
                    part.at<cv::Vec3w>(y, x) = cv::Vec3w(shade);
                }
    });
    // The copy loses the pixels that were drawn, while the caller's hole stays as it was.
    rest(drawing.area).setTo(0, drawing.weights > 0);
    return rest;
}
