#pragma once

#include <QStringList>

// How files of looks are named.
class KXPresetConstants {
public:
    static QString presetFileExtension() { return "lyrpreset"; }
    static QString presetPackFileExtension() { return "lyrpack"; }
    static QStringList allowedPresetFileExtensions() { return {presetFileExtension()}; }
    static QStringList allowedPresetPackFileExtensions() { return {presetPackFileExtension()}; }
    static bool isAllowedPresetPackFileExtension(const QString& extension) // in any letter case
    {
        return allowedPresetPackFileExtensions().contains(extension, Qt::CaseInsensitive);
    }
};
