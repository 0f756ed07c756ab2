#pragma once

#include <QString>

#include <opencv2/core.hpp>

// The light of merged exposures as a TIFF file of floats beside a document.

// Nothing is left after a failure, and readers never see half a file. Any thread.
bool keepMergedLight(const cv::Mat& light, const QString& path);
cv::Mat keptMergedLight(const QString& path); // empty: none that can be used
