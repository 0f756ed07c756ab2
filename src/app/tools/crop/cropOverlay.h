#pragma once

#include "crop/HWNCropDescription.h"

#include <array>

class QPainter;

// What lies over the photograph while it is cropped: darkness around the frame, its marching
// dashes, guides and handles. In points of the view, y up; the frame stands on whole ones.
void paintCropFrame(
    QPainter& painter, QRectF view, QRectF frame, const HWNCropDescription& crop, int dashPhase);

// All that changes with the phase of the dashes.
std::array<QRectF, 4> stripsOfCropFrame(QRectF frame);
