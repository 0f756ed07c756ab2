#pragma once

#include "basics/Result.h"

// Work on picture files that are already written. After a failure they are as they were.

// What a photograph says of itself, into a picture that was made of it. What the picture says of
// its own pixels stays.
Result<> copyMetadata(const QString& photograph, const QString& picture);

// Makes a TIFF file with one picture smaller without a loss.
Result<> compressTiff(const QString& path);
