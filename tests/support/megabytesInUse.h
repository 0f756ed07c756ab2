#pragma once

#include <QFile>

// What this program holds of the memory, without files that are mapped into it.
inline int megabytesInUse()
{
    QFile status("/proc/self/status");
    if (status.open(QFile::ReadOnly))
        for (const QByteArray& line : status.readAll().split('\n'))
            if (line.startsWith("RssAnon:"))
                return line.simplified().split(' ')[1].toInt() / 1024;
    return 0;
}
