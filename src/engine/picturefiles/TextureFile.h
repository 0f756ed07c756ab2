#pragma once

#include "picturefiles/PictureFile.h"

// Keeps the picture of a layer, 16 bits or floats in working colors, as a TIFF. False when it can't
// be written; nothing is left then.
bool writeTexture(const PictureFile& picture, const QString& path);

inline constexpr char textureOfScene[] = "Light of a scene"; // the description of such a file
