#pragma once

#include <QList>
#include <QUrl>

// Local files as paths and as URLs. toLocalFile() gives back the same path, also a path of another
// system: a document knows its copy of a file by the path.
QUrl urlOfPath(const QString& path);
QList<QUrl> URLsArray(const QStringList& paths);
QStringList pathsArray(const QList<QUrl>& urls);
