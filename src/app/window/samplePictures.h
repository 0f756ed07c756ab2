#pragma once

#include <QImage>
#include <QStringList>

// The exposures that come with the program, from dark to bright.
QStringList samplePictures();

// Small, side by side, with round corners; for a screen of this device pixel ratio. (any thread)
QImage stripOfPictures(const QStringList& paths, QSize size, double ratio);
