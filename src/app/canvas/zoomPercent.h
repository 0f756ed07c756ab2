#pragma once

#include <cmath>

// The scale of the picture as people read it. 1: a pixel of the picture takes one of the screen.
inline int zoomPercent(double imageScale) { return int(std::lround(float(imageScale * 100))); }
