#pragma once

#include <QString>

// Pictures to measure with: 24 megapixels of a generated landscape with noise, which compress and
// sharpen like photographs. Made once in the temporary folder.
QString jpegPicture();
QString cameraPicture();
