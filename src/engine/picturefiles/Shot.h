#pragma once

#include <QDateTime>
#include <QSize>
#include <QString>

#include <optional>

// How a photograph was taken, by what its file says.
struct Shot {
    // Read once until the file changes. Nothing is known of a file that is no picture. (any thread)
    static Shot ofFile(const QString& path);
    static void forgetFiles();

    QSize size; // stored orientation
    int orientation = 1; // EXIF
    QByteArray format; // as PictureHeader names it
    QString camera;
    QString software; // that wrote the file
    QDateTime taken; // by the clock of the camera
    QDateTime changed; // the file
    double seconds = -1, fNumber = -1, isoSpeed = -1; // negative: unknown
    std::optional<double> bias; // exposure compensation in stops
};
