#pragma once

#include "light/Tile.h"

// A part of a picture as floats from 0 to 1; where it reaches outside, it repeats the edge. The
// pixels have three or four channels of 8 or 16 bits, floats or half floats.
Tile readTile(const cv::Mat& pixels, QRect rect);
void readTile(const cv::Mat& pixels, QPoint corner, Tile& tile); // of the size of the tile
