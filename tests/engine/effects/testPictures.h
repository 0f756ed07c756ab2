#pragma once

#include "light/Tile.h"

#include <opencv2/imgproc.hpp>

// Discs of strong colors before a sky that darkens to one side.
inline Tile coloredDiscs(int width = 320, int height = 240)
{
    const Color colors[] = {{0.8f, 0.25f, 0.2f}, {0.2f, 0.6f, 0.3f}, {0.9f, 0.8f, 0.3f}};
    Tile picture(QRect(0, 0, width, height));
    for (int channel = 0; channel < 3; ++channel) {
        cv::Mat& plane = picture.planes[channel];
        for (int x = 0; x < width; ++x)
            plane.col(x) = 0.3 + 0.15 * channel + 0.2 * x / width;
        for (int i = 0; i < 3; ++i) {
            const Color color = colors[i];
            const double value = channel == 0 ? color.r : channel == 1 ? color.g : color.b;
            cv::circle(plane, {width * (2 * i + 1) / 6, height / 2}, height / 5, value, -1);
        }
        cv::GaussianBlur(plane, plane, {}, 0.7); // as sharp as a lens shows it
    }
    return picture;
}

// Smoothness: how far the noise is alike in neighbors, as cameras and files leave it.
inline Tile withNoise(const Tile& picture, double deviation, double smoothness = 0)
{
    cv::RNG random(11);
    Tile noisy = picture.clone();
    for (cv::Mat& plane : noisy.planes) {
        cv::Mat noise(plane.size(), CV_32FC1);
        random.fill(noise, cv::RNG::NORMAL, 0, 1);
        if (smoothness > 0)
            cv::GaussianBlur(noise, noise, {}, smoothness);
        plane += noise * (deviation / cv::norm(noise) * std::sqrt(double(noise.total())));
    }
    return noisy;
}

inline double deviation(const Tile& a, const Tile& b) // root of the mean square
{
    double sum = 0;
    for (int channel = 0; channel < 3; ++channel)
        sum += cv::norm(a.planes[channel], b.planes[channel], cv::NORM_L2SQR);
    return std::sqrt(sum / (3 * a.planes[0].total()));
}

inline double largestDifference(const Tile& a, const Tile& b)
{
    double largest = 0;
    for (int channel = 0; channel < 3; ++channel)
        largest = std::max(largest, cv::norm(a.planes[channel], b.planes[channel], cv::NORM_INF));
    return largest;
}
