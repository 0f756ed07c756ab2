#pragma once

#include "light/Tile.h"

// The grain of film over the whole picture, with a deviation of about 1: random numbers in cells,
// softened. A pixel gets the mean of what it covers, so that a small preview has the grain that the
// reduced finished picture has.
cv::Mat filmGrain(QRect part, double cellsPerPixel, int layer); // layers have nothing in common
