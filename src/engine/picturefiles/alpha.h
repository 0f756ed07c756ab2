#pragma once

#include "picturefiles/StoredPicture.h"

// Frees the colors from their alpha, and the picture from one that shows everything or nothing.
void separateAlpha(StoredPicture& picture);
