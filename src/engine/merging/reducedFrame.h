#pragma once

#include <QRect>
#include <QTransform>

#include <opencv2/core.hpp>

// Frames made small, to be compared with each other.

// How many pixels each way become one, so that about 1500 are left on the longer side; more where a
// strip would lose its width.
int reductionFor(const cv::Mat& pixels);

// The means of squares of that many pixels, at least one each way, CV_32FC3, 0 to 1.
cv::Mat reducedFrame(const cv::Mat& pixels, int reduction);

// A reduced frame as the reference would show it. The transform goes from full-size pixels of the
// reference to those of the frame; what lies outside the frame is negative.
cv::Mat movedReducedFrame(const cv::Mat& reduced, const QTransform& toFrame, int reduction);

// What a reduced map tells of a part of the picture.
cv::Mat partOfMap(const cv::Mat& map, int reduction, QRect part);

// A part of a row of a reduced map, one of floats, at full size.
void enlargeRow(
    const cv::Mat& map, int channel, int reduction, int y, int left, int count, float* out);
