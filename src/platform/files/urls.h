#pragma once

#include <QList>
#include <QUrl>

// Local files as paths and as URLs. toLocalFile() gives back the same path, also one of another
// system, by which a document knows its copy of the file.
QUrl urlOfPath(const QString& path);
QList<QUrl> URLsArray(const QStringList& paths);
QStringList pathsArray(const QList<QUrl>& urls);
