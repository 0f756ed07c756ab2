#pragma once

#include <QRect>

// The largest part of a picture that has the proportions of a target, from its middle, in whole
// pixels: what a thumbnail shows.
QRect rectFit(QSize picture, QSize target);
