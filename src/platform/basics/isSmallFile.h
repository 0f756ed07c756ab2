#pragma once

#include <QFileInfo>

// Whether a file can be read as a whole. Opening a pipe would wait for a writer, and a device may
// never end.
inline bool isSmallFile(const QString& path, qint64 mostBytes)
{
    const QFileInfo file(path);
    return file.isFile() && file.size() <= mostBytes;
}
