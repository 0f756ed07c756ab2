#include "batch/BatchSettings.h"

#include <algorithm>

// Calls visit(key, setting, least, most) for each number.
template <class Settings> static void forEachNumber(Settings& settings, auto visit)
{
    visit("presetAmount", settings.presetAmount, 0, 1);
    visit("veltrixAlignment", settings.alignment, 0, 1);
    visit("veltrixGhostReduction", settings.ghostReduction, 0, 1);
    visit("veltrixReferenceImage", settings.referenceImage, 0, 2);
    visit("veltrixAmount", settings.ghostAmount, 0, 2);
    visit("veltrixChromaticAberrationReduction", settings.chromaticAberrationReduction, 0, 1);
    visit("veltrixColorDenoise", settings.colorDenoise, 0, 1);
    visit("veltrixSharpeningLevel", settings.sharpeningLevel, 0, 3);
    visit("veltrixResolution", settings.resolution, 1, BatchSettings::finest);
    visit("veltrixResolutionUnit", settings.resolutionUnit, 0, 1);
}

BatchSettings BatchSettings::fromDictionary(const QVariantMap& dictionary)
{
    BatchSettings settings;
    settings.presetGroupId = dictionary["presetGroupId"].toString();
    settings.presetUUID = dictionary["presetUUID"].toString();
    forEachNumber(settings, [&](const char* key, auto& setting, double least, double most) {
        bool isNumber = false;
        const double value = dictionary[key].toDouble(&isNumber);
        if (isNumber && value >= least && value <= most)
            setting = std::decay_t<decltype(setting)>(value);
    });
    return settings;
}

QVariantMap BatchSettings::dictionary() const
{
    QVariantMap dictionary{{"presetGroupId", presetGroupId}, {"presetUUID", presetUUID}};
    forEachNumber(*this,
        [&](const char* key, const auto& setting, double, double) { dictionary[key] = setting; });
    return dictionary;
}

KXHDRSettings BatchSettings::mergeSettings(int photographs, bool mapsTone) const
{
    const int places[] = {0, photographs / 2, photographs - 1};
    return {.alignment = alignment,
        .ghostReduction = ghostReduction,
        .ghostAmount = ghostAmount,
        .ghostRefImageIdx = places[referenceImage],
        .chromaticAbberationReduction = chromaticAberrationReduction,
        .colorDenoise = colorDenoise,
        .fullOpen = true,
        .singleImageToneMapping = mapsTone};
}
