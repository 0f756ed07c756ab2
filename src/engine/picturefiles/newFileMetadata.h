#pragma once

#include "picturefiles/PictureWriter.h"

// The metadata that is still true in a new file: upright, of another size, without the old preview,
// and no longer a camera file.
PictureMetadata lastingMetadata(const PictureMetadata& source); // apart from the new pixels
PictureMetadata newFileMetadata(const PictureMetadata& source, const WrittenPicture& picture);
