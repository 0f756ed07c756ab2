#pragma once

#include <QString>

#include <opencv2/core.hpp>

// Keeps the picture of a layer, 16 bits or floats in working colors, as a TIFF. False when it can't
// be written; nothing is left then.
bool writeTexture(const cv::Mat& pixels, const QString& path);
