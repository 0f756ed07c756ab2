#pragma once

#include "light/Tile.h"
#include "picturefiles/PictureFile.h"

#include <stop_token>

// A frame of 16 bits without colored specks; its brightness stays as it is. Uses all cores.
cv::Mat withoutColorNoise(const cv::Mat& pixels, std::stop_token stop);

// The same for a single photograph. Others than camera files stay as they are.
void removeColorNoise(PictureFile& file, std::stop_token stop);

// Parts from all over a picture, in which its noise can be measured.
std::vector<Tile> noiseSamples(const cv::Mat& pixels);
