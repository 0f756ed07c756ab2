#include "retouch/seams.h"

#include "light/forRows.h"

#include <opencv2/imgproc.hpp>

using Value = cv::Vec3f;

static const cv::Point neighbors[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};

template <class F> static void forHole(const cv::Mat& hole, F f) // f(pixel), on all cores
{
    forRows(hole.rows, [&](int begin, int end) {
        for (cv::Point pixel(0, begin); pixel.y < end; ++pixel.y)
            for (pixel.x = 0; pixel.x < hole.cols; ++pixel.x)
                if (hole.at<uchar>(pixel))
                    f(pixel);
    });
}

// ---- values for the hole, 0 outside, whose steps from neighbor to neighbor come as close as
// possible to those that are wanted

namespace {

class Correction {
public:
    // Wanted is for each pixel the sum of its steps up from its neighbors.
    Correction(cv::Mat hole, cv::Mat wanted)
        : m_hole(std::move(hole))
        , m_wanted(std::move(wanted))
        , m_values(m_hole.size(), CV_32FC3, cv::Scalar::all(0))
    {
    }

    // Called several times for a better result. Wide slopes are found in half the size, where they
    // are short.
    void solve()
    {
        smooth();
        if (std::min(m_hole.rows, m_hole.cols) >= 4) {
            Correction half = restInHalfTheSize();
            half.solve();
            half.solve();
            cv::Mat whole;
            cv::resize(half.m_values, whole, half.m_values.size() * 2, 0, 0, cv::INTER_LINEAR);
            forHole(m_hole,
                [&](cv::Point pixel) { m_values.at<Value>(pixel) += whole.at<Value>(pixel); });
        }
        smooth();
    }
    const Value& at(cv::Point pixel) const { return m_values.at<Value>(pixel); }

private:
    std::pair<Value, int> sumAround(cv::Point pixel) const
    {
        Value sum;
        int count = 0;
        for (const cv::Point& step : neighbors)
            if (cv::Rect({}, m_hole.size()).contains(pixel + step)) {
                sum += at(pixel + step);
                ++count;
            }
        return {sum, count};
    }

    void smooth()
    {
        for (int i = 0; i < 4; ++i) // the two colors of a chessboard in turn
            forHole(m_hole, [&](cv::Point pixel) {
                if ((pixel.x + pixel.y + i) % 2)
                    return;
                const auto [sum, count] = sumAround(pixel);
                m_values.at<Value>(pixel) = (m_wanted.at<Value>(pixel) + sum) / float(count);
            });
    }

    Correction restInHalfTheSize() const
    {
        const cv::Size size((m_hole.cols + 1) / 2, (m_hole.rows + 1) / 2);
        cv::Mat counts(size, CV_8UC1), wanted(size, CV_32FC3);
        forRows(size.height, [&](int begin, int end) {
            for (int y = begin; y < end; ++y)
                for (int x = 0; x < size.width; ++x) {
                    Value rest;
                    int holes = 0;
                    for (int i = 0; i < 4; ++i) {
                        const cv::Point pixel(2 * x + i % 2, 2 * y + i / 2);
                        if (pixel.x >= m_hole.cols || pixel.y >= m_hole.rows
                            || !m_hole.at<uchar>(pixel))
                            continue;
                        const auto [sum, count] = sumAround(pixel);
                        rest += m_wanted.at<Value>(pixel) + sum - at(pixel) * float(count);
                        ++holes;
                    }
                    counts.at<uchar>(y, x) = uchar(holes);
                    wanted.at<Value>(y, x) = rest;
                }
        });
        return {counts > 2, wanted};
    }

    cv::Mat m_hole, m_wanted, m_values;
};

// ---- a picture whose hole shows other places

// In display values. Beyond it different things meet, whose colors must not run into each other.
static constexpr float largestStep = 0.1f * 65535;

struct Patchwork {
    const cv::Mat &pixels, &hole, &offsets;

    bool isKnown(cv::Point p) const
    {
        return cv::Rect({}, hole.size()).contains(p) && !hole.at<uchar>(p);
    }
    cv::Point sourceOf(cv::Point p) const
    {
        return hole.at<uchar>(p) ? p + cv::Point(offsets.at<cv::Vec2i>(p)) : p;
    }
    Value valueAt(cv::Point p) const { return pixels.at<cv::Vec3w>(p); }

    // How much the step from the neighbor up to this pixel should change: towards the steps at the
    // two places from which the pixels were copied.
    Value missingStep(cv::Point p, cv::Point neighbor) const
    {
        const cv::Point source = sourceOf(p), other = sourceOf(neighbor);
        const cv::Point beside = source + neighbor - p, besideOther = other + p - neighbor;
        if (beside == other)
            return {};
        Value steps;
        int count = 0;
        if (isKnown(beside)) {
            steps += valueAt(source) - valueAt(beside);
            ++count;
        }
        if (isKnown(besideOther)) {
            steps += valueAt(besideOther) - valueAt(other);
            ++count;
        }
        if (!count)
            return {};
        const Value missing = steps / float(count) - (valueAt(source) - valueAt(other));
        const float size = float(missing.dot(missing)) / (largestStep * largestStep);
        return missing / (1 + size * size);
    }
};

}

void moveInto(cv::Mat& pixels, const cv::Mat& hole, const cv::Mat& offsets)
{
    const cv::Rect all({}, hole.size()), used = cv::boundingRect(hole);
    const cv::Rect part = cv::Rect(used.x - 1, used.y - 1, used.width + 2, used.height + 2) & all;
    const Patchwork patchwork{pixels, hole, offsets};
    cv::Mat wanted(part.size(), CV_32FC3, cv::Scalar::all(0));
    forHole(hole(part), [&](cv::Point p) {
        for (const cv::Point& step : neighbors)
            if (const cv::Point pixel = part.tl() + p; all.contains(pixel + step))
                wanted.at<Value>(p) += patchwork.missingStep(pixel, pixel + step);
    });

    Correction correction(hole(part), wanted);
    for (int i = 0; i < 3; ++i)
        correction.solve();
    forHole(hole(part), [&](cv::Point p) { // reads outside the hole only
        const cv::Point pixel = part.tl() + p;
        const Value value = patchwork.valueAt(patchwork.sourceOf(pixel)) + correction.at(p);
        pixels.at<cv::Vec3w>(pixel) = cv::Vec3w(value); // within its range
    });
}
