#pragma once

#include "basics/Result.h"

// Work on picture files that are already written. After a failure they are as they were.

// Copies the metadata of a photograph into a picture that was made of it. Tags that the picture has
// already stay as they are.
Result<> copyMetadata(const QString& photograph, const QString& picture);

// Makes a TIFF file with one picture smaller without a loss.
Result<> compressTiff(const QString& path);
