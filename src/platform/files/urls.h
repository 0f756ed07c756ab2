#pragma once

#include <QList>
#include <QUrl>

// Local files as paths and as URLs.
QList<QUrl> URLsArray(const QStringList& paths);
QStringList pathsArray(const QList<QUrl>& urls);
