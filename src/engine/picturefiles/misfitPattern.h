#pragma once

#include <QString>

// LibRaw writes beyond its memory when a file describes a sensor with 36 colors but doesn't say
// that they are six by six.
bool hasMisfitPattern(const QString& path);
