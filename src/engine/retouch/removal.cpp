#include "retouch/removal.h"

#include "retouch/filling.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

#include <atomic>
#include <vector>

static constexpr int leastReach = 100; // pixels around a mark from which it may be filled

namespace {

// Marks that are filled together, since they are in reach of each other.
struct Group {
    cv::Rect marked;
    int thickness = 0;

    cv::Rect window() const // not limited to the picture
    {
        const int reach = std::max(leastReach, thickness * 5 / 4);
        return {marked.x - reach, marked.y - reach, marked.width + 2 * reach,
            marked.height + 2 * reach};
    }
    bool reaches(const Group& other) const { return (window() & other.marked).area() > 0; }
};

}

static std::vector<Group> groupsOf(const cv::Mat& marks)
{
    const cv::Rect all({}, marks.size()), used = cv::boundingRect(marks);
    const cv::Rect part = cv::Rect(used.x - 1, used.y - 1, used.width + 2, used.height + 2) & all;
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

bool removeMarked(cv::Mat& pixels, const cv::Mat& marks, std::stop_token stop)
{
    const std::vector<Group> groups = groupsOf(marks);
    std::atomic<bool> isDone = true;
    tbb::parallel_for(size_t(0), groups.size(), [&](size_t i) {
        const cv::Rect window = groups[i].window() & cv::Rect({}, pixels.size());
        cv::Mat part = pixels(window);
        if (!fillHole(part, marks(window), stop))
            isDone = false;
    });
    return isDone;
}
