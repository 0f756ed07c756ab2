#pragma once

#include "pictures/KXImage.h"

#include <QSizeF>

class Source;

// All of a picture inside that box, in stored orientation and fit for a display. Any thread.
KXImage::Ref reducedPicture(const Source& source, QSizeF box);
