#pragma once

#include <QByteArray>

// Another damaged file for each seed. Some bytes change, or what a property list says, also one
// within an archive: a flipped bit seldom leaves one that can be read.
QByteArray damaged(const QByteArray& sound, quint32 seed);
