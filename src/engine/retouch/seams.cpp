#include "retouch/seams.h"

#include "light/forRows.h"

#include <opencv2/imgproc.hpp>

#include <array>

using Offset = cv::Vec2i;
using Value = cv::Vec3f;

static const cv::Point neighbors[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};

namespace {

// Corrections whose differences from neighbor to neighbor come as close as possible to those that
// are wanted. Outside the hole they are 0.
class Correction {
public:
    Correction(cv::Mat hole, cv::Mat wanted)
        : m_hole(std::move(hole))
        , m_wanted(std::move(wanted))
        , m_values(m_hole.size(), CV_32FC3, cv::Scalar::all(0))
    {
    }

    // The large shapes are found in a smaller picture, where they are near.
    void solve()
    {
        improve(2);
        if (std::min(m_hole.rows, m_hole.cols) >= 8) {
            Correction half = halved();
            if (cv::countNonZero(half.m_hole)) {
                half.solve();
                half.solve();
                add(half.m_values);
            }
        }
        improve(2);
    }
    const cv::Mat& values() const { return m_values; }

private:
    template <class F> void forHole(F f) const
    {
        forRows(m_hole.rows, [&](int begin, int end) {
            for (int y = begin; y < end; ++y)
                for (int x = 0; x < m_hole.cols; ++x)
                    if (m_hole.at<uchar>(y, x))
                        f(cv::Point(x, y));
        });
    }

    // Sum of the neighbors, and their number.
    std::pair<Value, int> around(cv::Point place) const
    {
        Value sum;
        int count = 0;
        for (const cv::Point& step : neighbors) {
            const cv::Point other = place + step;
            if (!cv::Rect({}, m_hole.size()).contains(other))
                continue;
            sum += m_values.at<Value>(other);
            ++count;
        }
        return {sum, count};
    }

    void improve(int rounds)
    {
        for (int i = 0; i < 2 * rounds; ++i) // the two colors of a chessboard in turn
            forHole([&](cv::Point place) {
                if ((place.x + place.y + i) % 2)
                    return;
                const auto [sum, count] = around(place);
                m_values.at<Value>(place) = (sum + m_wanted.at<Value>(place)) / float(count);
            });
    }

    Correction halved() const
    {
        cv::Mat rest(m_hole.size(), CV_32FC3, cv::Scalar::all(0)), hole, wanted;
        forHole([&](cv::Point place) {
            const auto [sum, count] = around(place);
            rest.at<Value>(place)
                = m_wanted.at<Value>(place) + sum - m_values.at<Value>(place) * float(count);
        });
        const cv::Size size((m_hole.cols + 1) / 2, (m_hole.rows + 1) / 2);
        hole = cv::Mat::zeros(size, CV_8UC1);
        wanted = cv::Mat::zeros(size, CV_32FC3);
        for (int y = 0; y < m_hole.rows; ++y)
            for (int x = 0; x < m_hole.cols; ++x) {
                wanted.at<Value>(y / 2, x / 2) += rest.at<Value>(y, x);
                hole.at<uchar>(y / 2, x / 2) += m_hole.at<uchar>(y, x) ? 1 : 0;
            }
        return {hole > 2, wanted};
    }

    void add(const cv::Mat& half)
    {
        cv::Mat whole;
        cv::resize(half, whole, half.size() * 2, 0, 0, cv::INTER_LINEAR);
        forHole([&](cv::Point place) { m_values.at<Value>(place) += whole.at<Value>(place); });
    }

    cv::Mat m_hole, m_wanted, m_values;
};

}

void moveInto(cv::Mat& pixels, const cv::Mat& hole, const cv::Mat& offsets)
{
    const cv::Rect all({}, pixels.size());
    const auto valueAt = [&](cv::Point place) { return Value(pixels.at<cv::Vec3w>(place)); };
    const auto isKnown
        = [&](cv::Point place) { return all.contains(place) && !hole.at<uchar>(place); };
    const auto offsetAt = [&](cv::Point place) {
        return cv::Point(offsets.at<Offset>(place)[0], offsets.at<Offset>(place)[1]);
    };

    cv::Mat wanted(hole.size(), CV_32FC3, cv::Scalar::all(0));
    cv::Mat moved = pixels.clone();
    forRows(hole.rows, [&](int begin, int end) {
        for (cv::Point p(0, begin); p.y < end; ++p.y)
            for (p.x = 0; p.x < hole.cols; ++p.x) {
                if (!hole.at<uchar>(p))
                    continue;
                const cv::Point offset = offsetAt(p);
                moved.at<cv::Vec3w>(p) = pixels.at<cv::Vec3w>(p + offset);
                for (const cv::Point& step : neighbors) {
                    const cv::Point q = p + step;
                    if (!all.contains(q))
                        continue;
                    const cv::Point other = hole.at<uchar>(q) ? offsetAt(q) : cv::Point();
                    if (other == offset)
                        continue;
                    // How the two differ where the one comes from, and where the other does.
                    const Value present = valueAt(q + other) - valueAt(p + offset);
                    Value sum;
                    int count = 0;
                    if (isKnown(q + offset)) {
                        sum += valueAt(q + offset) - valueAt(p + offset);
                        ++count;
                    }
                    if (isKnown(p + other)) {
                        sum += valueAt(q + other) - valueAt(p + other);
                        ++count;
                    }
                    if (count)
                        wanted.at<Value>(p) -= sum / float(count) - present;
                }
            }
    });
    Correction correction(hole, wanted);
    correction.solve();
    correction.solve();
    forRows(hole.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < hole.cols; ++x)
                if (hole.at<uchar>(y, x))
                    pixels.at<cv::Vec3w>(y, x) = cv::Vec3w(Value(moved.at<cv::Vec3w>(y, x))
                        + correction.values().at<Value>(y, x)); // saturates
    });
}
