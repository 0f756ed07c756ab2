#pragma once

#include <QFileInfo>
#include <QStringList>

// How files of looks are named.
class KXPresetConstants {
public:
    static QString presetFileExtension() { return "lyrpreset"; }
    static QString presetPackFileExtension() { return "lyrpack"; }

    // Those of Lyrafen 2017 come in, too, but nothing writes them.
    static QStringList allowedPresetFileExtensions() { return {presetFileExtension(), "klp"}; }
    static QStringList allowedPresetPackFileExtensions()
    {
        return {presetPackFileExtension(), "kxlyrpack"};
    }
    static bool isOfLyr2017(const QString& path)
    {
        return QStringList{"klp", "kxlyrpack"}.contains(
            QFileInfo(path).suffix(), Qt::CaseInsensitive);
    }
};
