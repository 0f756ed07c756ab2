#include "tools/denoise/KXDenoisePreset.h"

#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"

#include <algorithm>

KXDenoisePreset::KXDenoisePreset(const QVariantMap& info)
    : name(info["Name"].toString())
    , identifier(info["identifier"].toString())
    , iso{info["ISOMinValue"].toLongLong(), info["ISOMaxValue"].toLongLong()}
    , isoApple{info["ISOAppleMinValue"].toLongLong(), info["ISOAppleMaxValue"].toLongLong()}
    , discreteValue(info["discreteValue"].toLongLong())
    , effectsInfo(info["Effects"].toList())
{
}

bool KXDenoisePreset::fits(double isoSpeed, bool isAppleCamera) const
{
    const auto [min, max] = isAppleCamera ? isoApple : iso;
    return min != max && double(min) <= isoSpeed && isoSpeed <= double(max);
}

std::vector<KXDenoisePreset> strengthPresets()
{
    std::vector<KXDenoisePreset> presets;
    const auto file
        = KXPropertyList::read(appBundle().pathForResource("BundleDenoisePresetInfo", "plist"));
    for (const QVariant& info : file.value_or(QVariant()).toList())
        presets.emplace_back(info.toMap());
    return presets;
}

const KXDenoisePreset* strengthPresetForISO(
    const std::vector<KXDenoisePreset>& presets, double isoSpeed, bool isAppleCamera)
{
    const auto found = std::ranges::find_if(
        presets, [=](const auto& preset) { return preset.fits(isoSpeed, isAppleCamera); });
    return found != presets.end() ? &*found : presets.empty() ? nullptr : &presets.front();
}
