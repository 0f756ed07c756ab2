#pragma once

#include "basics/KXGuard.h"

#include <QCache>
#include <QIcon>

#include <functional>

// Reads a small picture of a file, no larger than needed for the side in pixels. Answers later or
// at once, with a null image for what is no picture. (main thread)
using ThumbnailReader
    = std::function<void(const QString& path, int side, std::function<void(const QImage&)> answer)>;

// The small pictures of a file panel. They are read when somebody asks for them, what was asked for
// last comes first: that is what the user looks at.
class FileThumbnails {
public:
    FileThumbnails(
        ThumbnailReader reader, int side, std::function<void(const QString& path)> didRead);

    QIcon iconOfFile(const QString& path); // a plain sign while there is no picture
    QIcon iconOfFolder() const { return m_folder; }

private:
    void readNext();

    const ThumbnailReader m_reader;
    const int m_side;
    const QIcon m_file, m_folder;
    const std::function<void(const QString& path)> m_didRead;
    QCache<QString, QIcon> m_icons; // of the files looked at last, as a folder may have thousands
    QStringList m_waiting;
    int m_running = 0;
    KXGuard m_guard;
};
