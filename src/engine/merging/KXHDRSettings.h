#pragma once

#include <QVariantMap>

#include <memory>

// Of so many exposures from dark to bright, the darker one of two.
constexpr int middlePlace(qsizetype count) { return int(count - 1) / 2; }

// How several exposures are merged.
struct KXHDRSettings {
    bool alignment = true;
    bool ghostReduction = false;
    int ghostAmount = 1; // 0 low, 1 medium, 2 high
    int ghostRefImageIdx = -1; // position in the list of files; outside it: the middle one
    bool chromaticAbberationReduction = true;
    bool colorDenoise = true;
    bool fullOpen = false; // answer only when everything is developed
    bool singleImageToneMapping = true;

    static std::shared_ptr<KXHDRSettings> defaultSettings();
    static std::shared_ptr<KXHDRSettings> storedSettings(); // of the last merge
    // The same without what was chosen for that scene alone: for so many exposures of another one.
    static std::shared_ptr<KXHDRSettings> settingsForNextMerge(qsizetype exposures);
    void store() const;

    QVariantMap dictionaryRepresentation() const;
    static std::shared_ptr<KXHDRSettings> hdrSettingsFromDictionaryRepresentation(
        const QVariantMap& dictionary); // missing settings have their defaults
};
