/*
 * Lays a line out as a row of points: a tail outside the first end, a cubic Bézier curve through
 * the hole, and a tail outside the second end. Each point gets a direction to its right, and at()
 * reads between points.
 */
#include "retouch/LineCourse.h"

LineCourse::LineCourse(const CrossingLine& line, float size)
    : outside(cvRound(size * LineEnd::run))
{
    const LineEnd &from = line.from, &to = line.to;
    const float length = float(cv::norm(to.place - from.place));
    const cv::Point2f a = from.place, b = a + from.direction * (length / 3);
    const cv::Point2f d = to.place, c = d + to.direction * (length / 3);

    // Counts down so that the farthest point comes first and from.place lands at index outside.
    for (int i = outside; i > 0; --i)
        places.push_back(from.placeOutside(float(i), 0));
    const int steps = cvRound(length);
    for (int i = 0; i <= steps; ++i) {
        const float t = float(i) / float(steps), s = 1 - t;
        places.push_back(
            a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t));
    }
    for (int i = 1; i <= outside; ++i)
        places.push_back(to.placeOutside(float(i), 0));

    // Measured over up to five points, fewer at the ends, which evens out small kinks.
    for (int i = 0; i < this->length(); ++i) {
        const cv::Point2f way
            = places[std::min(i + 2, this->length() - 1)] - places[std::max(i - 2, 0)];
        rights.push_back(rightOf(way / float(cv::norm(way))));
    }
}

cv::Point2f LineCourse::at(float along, float across) const
{
    // Keeps i + 1 valid; beyond the ends the last pair is extended straight on.
    const int i = std::clamp(cvFloor(along), 0, length() - 2);
    const float rest = along - float(i);
    return places[i] * (1 - rest) + places[i + 1] * rest
        + (rights[i] * (1 - rest) + rights[i + 1] * rest) * across;
}
