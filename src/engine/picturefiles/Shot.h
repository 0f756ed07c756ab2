#pragma once

#include "basics/Result.h"

#include <QDateTime>
#include <QSize>
#include <QStringList>

#include <optional>

// How a photograph was taken, by what its file says.
struct Shot {
    // Read once until the file changes. Nothing is known of a file that is no picture. (any thread)
    static Shot ofFile(const QString& path);
    static void forgetFiles();

    QSize size; // stored orientation
    int orientation = 1; // EXIF
    int depth = 8; // bits of each channel
    QByteArray format; // as PictureHeader names it
    QString camera;
    QString software; // that wrote the file
    QDateTime taken; // by the clock of the camera
    QDateTime changed; // the file
    double seconds = -1, fNumber = -1, isoSpeed = -1; // negative: unknown
    std::optional<double> bias; // exposure compensation in stops
};

// Fails where there is no room for these photographs side by side with what becomes of them. Says
// nothing of files that can't be read. (any thread)
Result<> checkMemoryForFiles(const QStringList& paths);
