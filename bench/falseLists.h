#pragma once

#include <QByteArray>

// Property lists in which some values have gone, changed their kind, or stand at other places. Some
// name files that no reader may follow. Each seed makes another one.
void falsifyList(QByteArray& data, quint32 seed);
void falsifyArchive(QByteArray& data, quint32 seed); // a zipped folder, in one of its lists
