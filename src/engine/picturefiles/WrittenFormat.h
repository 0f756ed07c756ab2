#pragma once

#include "basics/Result.h"

#include <QStringList>

struct WrittenPicture;

// A kind of file that pictures are written as, and what its files can hold. (any thread)
struct WrittenFormat {
    QString identifier; // stays as it is: presets and defaults keep it
    QString name;
    QStringList extensions; // the preferred one first
    Result<> (*write)(const WrittenPicture&, const QString& path);
    QList<int> depths; // bits of each color, the greatest last; 32 are floating point
    QList<int> compressions{}; // without a loss, as in TIFF files: 1 none, 5 LZW, 8 ZIP
    bool hasQuality = false; // a lower one makes smaller files
    bool hasTypedResolution = false; // as it was typed, with its unit; others that in dots per inch
    bool isPage = false; // to read and to print: no metadata can be added later
    bool isFinishedByHelper = false; // the program that adds metadata which the writer left out

    static const QList<WrittenFormat>& all(); // in the order of menus, the most common one first
    // Letter case doesn't matter. Null for types that are never written.
    static const WrittenFormat* withIdentifier(const QString& identifier);
    static const WrittenFormat* forExtension(const QString& extension);
    static const WrittenFormat* ofFile(const QString& path); // by its content
};

QString nameOfCompression(int compression); // for people
