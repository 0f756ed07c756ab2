#include "picturefiles/colorScales.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>

#include <numeric>

// All lengths here are in squares, two pixels.
constexpr int side = 64, margin = 8;

// A small part far from the center, where the scales show most, with each color for itself: once
// they are brought together their edges are no longer where the lens drew them.
struct Window {
    std::array<cv::Mat, 3> colors;
    cv::Point2d place; // of its middle, from the center of the picture

    cv::Mat moved(int color, cv::Point2d by) const
    {
        cv::Mat part;
        const cv::Point2f middle(
            float(margin + (side - 1) / 2. + by.x), float(margin + (side - 1) / 2. + by.y));
        cv::getRectSubPix(colors[color], {side, side}, middle, part);
        return part;
    }
};

// Edges alike in light and shadow and for all colors.
static Window windowAt(cv::Point corner, const ReadSquares& read)
{
    constexpr int whole = side + 2 * margin;
    Window window{read({corner, cv::Size(whole, whole)}), {}};
    for (cv::Mat& color : window.colors) {
        for (int y = 0; y < whole; ++y)
            for (int x = 0; x < whole; ++x)
                color.at<float>(y, x) = fastLog2(std::max(color.at<float>(y, x), 0.f) + 0.005f);
        cv::Scalar mean, deviation;
        cv::meanStdDev(color, mean, deviation);
        color = (color - mean[0]) / (deviation[0] + 0.1);
    }
    return window;
}

struct Sums {
    double difference = 0, slopes = 0, both = 0, colors = 0, greens = 0;

    Sums operator+(const Sums& other) const
    {
        return {difference + other.difference, slopes + other.slopes, both + other.both,
            colors + other.colors, greens + other.greens};
    }
};

// Compares where the color changes along the radius, since that is what a scale moves.
static Sums compared(const Window& window, const cv::Mat& color)
{
    const cv::Mat green = window.colors[1]({margin, margin, side, side});
    const cv::Point2f place = window.place;
    Sums sums;
    for (int y = 1; y < side - 1; ++y)
        for (int x = 1; x < side - 1; ++x) {
            const float here = color.at<float>(y, x), other = green.at<float>(y, x);
            const float slope
                = place.x * (color.at<float>(y, x + 1) - color.at<float>(y, x - 1)) / 2
                + place.y * (color.at<float>(y + 1, x) - color.at<float>(y - 1, x)) / 2;
            sums.difference += slope * (other - here);
            sums.slopes += slope * slope;
            sums.both += here * other;
            sums.colors += here * here;
            sums.greens += other * other;
        }
    return sums;
}

static double scaleOf(const std::vector<Window>& windows, int color, cv::Point2d offset)
{
    constexpr double most = 0.002; // lenses don't do more
    double growth = 0;
    for (int round = 0; round < 5; ++round) {
        std::vector<Sums> parts(windows.size());
        tbb::parallel_for(size_t(0), windows.size(), [&](size_t i) {
            parts[i]
                = compared(windows[i], windows[i].moved(color, offset + growth * windows[i].place));
        });
        const Sums sums = std::accumulate(parts.begin(), parts.end(), Sums());
        if (sums.both < 0.5 * std::sqrt(sums.colors * sums.greens) || sums.slopes <= 0)
            return 1; // too different to be compared
        growth += sums.difference / sums.slopes;
    }
    return std::abs(growth) < most ? 1 + growth : 1;
}

ColorScales measuredColorScales(cv::Size squares, cv::Point2d red, const ReadSquares& read)
{
    constexpr int count = 32, whole = side + 2 * margin;
    const cv::Point2d center(squares.width / 2., squares.height / 2.);
    if (std::min(center.x, center.y) < whole)
        return {};

    std::vector<Window> windows(count);
    tbb::parallel_for(0, count, [&](int i) {
        const double angle = 2 * CV_PI * i / count, radius = i & 1 ? 0.95 : 0.7;
        const auto corner = [=](double middle, double direction) {
            const double reach = middle - whole / 2. - 1;
            return int(middle - whole / 2. + reach * std::clamp(1.4 * radius * direction, -1., 1.));
        };
        const cv::Point at(corner(center.x, std::cos(angle)), corner(center.y, std::sin(angle)));
        windows[i] = windowAt(at, read);
        windows[i].place = cv::Point2d(at) + cv::Point2d(whole / 2., whole / 2.) - center;
    });

    ColorScales scales;
    tbb::parallel_for(0, 2, [&](int i) {
        (i ? scales.blue : scales.red) = scaleOf(windows, i ? 2 : 0, i ? -red : red);
    });
    return scales;
}

static std::array<cv::Mat, 3> lightOf(const Mosaic& mosaic, cv::Rect squares)
{
    std::array<cv::Mat, 3> colors;
    for (cv::Mat& color : colors)
        color = cv::Mat::zeros(squares.size(), CV_32F);
    for (int y = 0; y < 2 * squares.height; ++y)
        for (int x = 0; x < 2 * squares.width; ++x) {
            const int row = 2 * squares.y + y, column = 2 * squares.x + x;
            const int color = mosaic.colorAt(row, column);
            const float black = mosaic.black[row & 1][column & 1];
            const float light
                = (mosaic.numbers.at<ushort>(row, column) - black) / (mosaic.white - black);
            colors[color].at<float>(y / 2, x / 2) += color == 1 ? light / 2 : light;
        }
    return colors;
}

ColorScales measuredColorScales(const Mosaic& mosaic)
{
    const cv::Point2d red(0.25 - 0.5 * mosaic.redColumn, 0.25 - 0.5 * mosaic.redRow);
    return measuredColorScales(
        mosaic.numbers.size() / 2, red, [&](cv::Rect squares) { return lightOf(mosaic, squares); });
}
