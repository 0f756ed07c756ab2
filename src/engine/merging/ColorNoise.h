#pragma once

#include "light/Tile.h"
#include "picturefiles/PictureFile.h"

#include <stop_token>

// Takes the colored specks from a photograph; its brightness stays as it is. Others than camera
// files stay as they are. Uses all cores.
void removeColorNoise(PictureFile& file, std::stop_token stop);

// The same for light of 16 bits, which becomes its root.
void takeRootsWithoutColorNoise(cv::Mat& light, std::stop_token stop);

// Parts from all over a picture, in which its noise can be measured.
std::vector<Tile> noiseSamples(const cv::Mat& pixels);
