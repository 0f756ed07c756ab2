#pragma once

#include "touch/touchControls.h"

#include <vector>

// What the touch strip offers in this mode, from the left; nothing in most.
std::vector<TouchItem> touchItemsOfMode(quint64 mode);
