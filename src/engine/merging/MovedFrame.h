#pragma once

#include "light/Tile.h"

// Fills a tile from a frame that the camera saw from a little elsewhere: sharp, and with the values
// as they are stored, 0 to 1. Places outside the frame repeat its edge.
// Each color has a transform of its own, from pixels of the tile's picture to those of the frame,
// turned by less than 45 degrees. Large tiles use all cores.
void readMoved(const cv::Mat& pixels, const std::array<QTransform, 3>& toFrame, Tile& tile);
