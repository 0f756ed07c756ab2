#pragma once

#include <QSet>
#include <QUrl>

#include <stop_token>

// Arranges photographs into the sets in which they were taken, each from dark to bright: exposures
// of one scene by one camera in one go, in one folder. What stands alone is a set of one; finished
// pictures do, wherever they lie among the others. (any thread)
QList<QList<QUrl>> bracketsOf(QList<QUrl> urls, const QSet<QUrl>& finished, std::stop_token stop);

// As they were taken, those of one folder and kind together. Files that don't say it keep their
// order.
void sortURLsByExtensionAndTime(QList<QUrl>& urls);
