#include "merging/KXHDRSettings.h"

#include "defaults/KXUserDefaults.h"

static const QString storeKey = "KXHDRSettings";

// Calls f(name, member) for each setting.
static void forEachSetting(auto& settings, auto f)
{
    f("alignment", settings.alignment);
    f("ghostReduction", settings.ghostReduction);
    f("ghostAmount", settings.ghostAmount);
    f("ghostRefImageIdx", settings.ghostRefImageIdx);
    f("chromaticAbberationReduction", settings.chromaticAbberationReduction);
    f("colorDenoise", settings.colorDenoise);
    f("fullOpen", settings.fullOpen);
    f("singleImageToneMapping", settings.singleImageToneMapping);
}

std::shared_ptr<KXHDRSettings> KXHDRSettings::defaultSettings()
{
    return std::make_shared<KXHDRSettings>();
}

std::shared_ptr<KXHDRSettings> KXHDRSettings::storedSettings()
{
    return hdrSettingsFromDictionaryRepresentation(
        KXUserDefaults::standardUserDefaults().objectForKey(storeKey).toMap());
}

std::shared_ptr<KXHDRSettings> KXHDRSettings::settingsForNextMerge(qsizetype exposures)
{
    auto settings = storedSettings();
    settings->ghostAmount = defaultSettings()->ghostAmount;
    settings->ghostRefImageIdx = middlePlace(exposures);
    return settings;
}

void KXHDRSettings::store() const
{
    KXUserDefaults::standardUserDefaults().setObject(dictionaryRepresentation(), storeKey);
}

QVariantMap KXHDRSettings::dictionaryRepresentation() const
{
    QVariantMap dictionary;
    forEachSetting(*this, [&](const char* name, auto value) { dictionary[name] = value; });
    return dictionary;
}

std::shared_ptr<KXHDRSettings> KXHDRSettings::hdrSettingsFromDictionaryRepresentation(
    const QVariantMap& dictionary)
{
    auto settings = defaultSettings();
    forEachSetting(*settings, [&]<class T>(const char* name, T& value) {
        if (const QVariant stored = dictionary.value(name); stored.canConvert<T>())
            value = stored.value<T>();
    });
    return settings;
}
