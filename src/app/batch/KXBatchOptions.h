#pragma once

#include "basics/Result.h"

#include <QSize>
#include <QVariantMap>

inline constexpr int longestNamingText = 100; // signs

// One part of the names of new files. Each "#" stands for the number of the picture.
struct KXBatchNamingOptions {
    QString stringValue;
    int counterStartValue = 1;

    bool operator==(const KXBatchNamingOptions&) const = default;
};

// How the pictures of a batch are written and where.
struct KXBatchOptions {
    QString name; // of the preset
    QString saveType = "public.jpeg";
    double compressionQuality = 0.85; // 0 to 1
    int tiffCompression = 1; // as in TIFF files: 1 none, 5 LZW, 8 ZIP
    int colorSpaceType = 0; // 0 sRGB, 1 Adobe RGB, 2 ProPhoto RGB
    int depth = 8; // bits of each color; 32 are floating point

    int sizeToFitType = 0; // 0 original, 1 long edge, 2 short edge, 3 dimensions
    int longEdge = 0, shortEdge = 0; // pixels; 0: not chosen yet
    QSize dimensions{0, 0};
    bool doNotEnlarge = false;

    bool chooseFolder = false; // else each file comes to stand beside its source
    QString outputFolderPath;
    bool saveOutputPath = false; // a preset keeps the folder
    bool askForPermission = true; // before a file is replaced

    KXBatchNamingOptions prefixNamingOptions, baseNameNamingOptions, suffixNamingOptions;
    QVariantMap imageProcessingSettings; // of the application: numbers and texts

    bool isEqual(const KXBatchOptions& other) const; // names may differ
    bool operator==(const KXBatchOptions&) const = default;

    // The name of a new file without its extension, for a source of this name. Always a plain name.
    QString properFileNameFromName(const QString& sourceName, int withIndex) const;
};

// Presets are property lists, which bear the name of the preset.
inline constexpr char kKXBatchOptionsPresetExtension[] = "kxbatch";
inline constexpr char KXBOLastUsedPresetName[] = "Last Used";

QString batchPresetPath(const QString& folder, const QString& presetName); // always in that folder
Result<> writeBatchPreset(const KXBatchOptions& preset, const QString& folder);
// Sorted by name, with those in sub-folders; damaged ones are left out.
QList<KXBatchOptions> batchPresetsInFolder(const QString& folder);
