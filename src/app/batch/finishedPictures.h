#pragma once

#include <QSet>
#include <QUrl>

// Those that were made of others of their folder, such as a merged picture beside its exposures.
// They tell of the same shot. Exposures that were developed one by one are not among them, unless
// the photographs themselves lie beside them as the same kind of file. (any thread)
QSet<QUrl> finishedPictures(const QList<QUrl>& urls);
