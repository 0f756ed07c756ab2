#pragma once

#include <QStringList>

// Pictures to measure with: 24 megapixels of a generated landscape with noise, which compress and
// sharpen like photographs. Made once in the temporary folder.
QString jpegPicture();
QString cameraPicture();

// Exposures of it two stops apart, from dark to bright, by a camera on a tripod or in the hand.
QStringList bracketPictures(int count, bool isHandHeld);
