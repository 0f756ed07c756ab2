#include "retouch/removal.h"

#include "retouch/filling.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

#include <atomic>
#include <vector>

static constexpr int leastReach = 100; // pixels around a mark from which it may be filled

static cv::Rect grown(cv::Rect rect, int by)
{
    return {rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by};
}

namespace {

// Marks that are in reach of each other.
struct Group {
    cv::Rect marked;
    int thickness = 0;

    int reach() const { return std::max(leastReach, thickness); }
    bool reaches(const Group& other) const
    {
        return (grown(marked, reach()) & other.marked).area() > 0;
    }
};

}

static std::vector<Group> groupsOf(const cv::Mat& marks)
{
    const cv::Rect all({}, marks.size()), used = cv::boundingRect(marks);
    const cv::Rect part = grown(used, 1) & all;
    cv::Mat labels, boxes, centers, distances;
    const int count = cv::connectedComponentsWithStats(marks(part), labels, boxes, centers);
    cv::distanceTransform(marks(part), distances, cv::DIST_L2, 3);

    std::vector<Group> groups;
    for (int i = 1; i < count; ++i) {
        const int* box = boxes.ptr<int>(i);
        const cv::Rect marked(box[0], box[1], box[2], box[3]);
        double largest;
        cv::minMaxLoc(distances(marked), nullptr, &largest);
        Group group{marked + part.tl(), int(2 * std::min(largest, double(marked.area())))};
        const auto isNear
            = [&](const Group& other) { return group.reaches(other) || other.reaches(group); };
        for (auto near = std::find_if(groups.begin(), groups.end(), isNear); near != groups.end();
             near = std::find_if(groups.begin(), groups.end(), isNear)) {
            group = {group.marked | near->marked, std::max(group.thickness, near->thickness)};
            groups.erase(near);
        }
        groups.push_back(group);
    }
    return groups;
}

// Piece by piece, so that a wire across the picture needs little memory. Each piece is filled
// together with what is still marked around it. Clears the marks.
static bool fillGroup(const Group& group, cv::Mat& pixels, cv::Mat& marks, std::stop_token stop)
{
    const int side = std::max(1000, 4 * group.thickness); // a compact thing is one piece
    const cv::Rect& all = group.marked;
    for (int y = all.y; y < all.br().y; y += side)
        for (int x = all.x; x < all.br().x; x += side) {
            const cv::Rect piece = cv::Rect(x, y, side, side) & all;
            if (!cv::countNonZero(marks(piece)))
                continue;
            const cv::Rect window = grown(piece, group.reach()) & cv::Rect({}, pixels.size());
            cv::Mat filled = pixels(window).clone();
            if (!fillHole(filled, marks(window), stop))
                return false;
            filled(piece - window.tl()).copyTo(pixels(piece), marks(piece));
            marks(piece) = 0;
        }
    return true;
}

bool removeMarked(cv::Mat& pixels, const cv::Mat& marks, std::stop_token stop)
{
    const std::vector<Group> groups = groupsOf(marks);
    cv::Mat rest = marks.clone();
    std::atomic<bool> isDone = true;
    tbb::parallel_for(size_t(0), groups.size(), [&](size_t i) {
        if (!fillGroup(groups[i], pixels, rest, stop))
            isDone = false;
    });
    return isDone;
}
