#pragma once

#include "merging/KXHDRSettings.h"

// What the editor itself does with each picture of a batch. The options keep it as a dictionary.
struct BatchSettings {
    QString presetGroupId, presetUUID; // of the look; empty: none
    double presetAmount = 1; // 0 to 1

    bool alignment = true;
    bool ghostReduction = false;
    int referenceImage = 1; // 0 the first, 1 the middle, 2 the last of a set
    int ghostAmount = 1; // 0 low, 1 medium, 2 high
    bool chromaticAberrationReduction = true;
    bool colorDenoise = true;

    int sharpeningLevel = 0; // 0 none to 3 high
    int resolution = 300; // dots per inch
    static constexpr double finest = 100000;
    int resolutionUnit = 0; // in which it is shown: 0 per inch, 1 per centimeter

    // What is missing or out of its range has its default.
    static BatchSettings fromDictionary(const QVariantMap& dictionary);
    QVariantMap dictionary() const;

    KXHDRSettings mergeSettings(int photographs, bool mapsTone) const;
};
