#pragma once

#include "light/Tile.h"

// Takes the purple and green rims from hard edges in linear light: within the radius, in pixels,
// their colors become as weak as those around. Looks reachOfDefringe(radius) pixels far.
void defringe(Tile& tile, int radius);

inline int reachOfDefringe(int radius) { return 2 * radius; }
