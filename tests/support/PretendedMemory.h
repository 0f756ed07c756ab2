#pragma once

#include "pictures/FreeMemory.h"

#include <QDir>
#include <QTemporaryDir>

// As long as it lives, the computer seems to have so many free bytes.
class PretendedMemory {
public:
    explicit PretendedMemory(qint64 bytes)
    {
        write("/proc/meminfo",
            "MemTotal: 99999999 kB\nMemAvailable: " + QByteArray::number(bytes / 1024.)
                + " kB\nSwapFree: 0 kB\n");
        FreeMemory::systemFolder = m_folder.path();
    }
    ~PretendedMemory() { FreeMemory::systemFolder.clear(); }

    void write(const QString& path, const QByteArray& text) const
    {
        QDir(m_folder.path()).mkpath('.' + QFileInfo(path).path());
        QFile file(m_folder.path() + path);
        if (file.open(QFile::WriteOnly))
            file.write(text);
    }

private:
    const QTemporaryDir m_folder;
};
