#pragma once

#include "light/Tile.h"

// The simple steps of the Tone filter, which development takes as well. Amounts are -1 to 1; 0
// leaves the tile as it is.
void changeExposure(Tile&, float stops);
void changeContrast(Tile&, float amount);
void changeWhitesAndBlacks(Tile&, float whites, float blacks);
