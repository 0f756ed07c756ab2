#pragma once

#include "light/Tile.h"

// For effects that work on the brightness of a tile and leave its colors: the y of LumaSplit.
cv::Mat lumaOf(const Tile& tile);
void setLuma(Tile& tile, const cv::Mat& luma);
