#include "layers/KXBlendMode.h"

#include "light/blending.h"
#include "pictures/KXImage.h"
#include "resources/KXSLocalization.h"

struct ModeName {
    const char *identifier = nullptr, *name = nullptr; // null: a separator
};

static constexpr ModeName modeNames[] = {{"Normal", "Normal"}, {}, {"Multiply", "Multiply"},
    {"ColorBurn", "Color Burn"}, {"Darken", "Darken"}, {}, {"Screen", "Screen"},
    {"Lighten", "Lighten"}, {}, {"Overlay", "Overlay"}, {"SoftLight", "Soft Light"},
    {"HardLight", "Hard Light"}, {}, {"Difference", "Difference"}, {"Subtract", "Subtract"}, {},
    {"Hue", "Hue"}, {"Color", "Color"}, {"Luminosity", "Luminosity"}};

static const ModeName* find(const QString& identifier)
{
    const auto found = std::find_if(std::begin(modeNames), std::end(modeNames),
        [&](const ModeName& mode) { return mode.identifier && identifier == mode.identifier; });
    return found == std::end(modeNames) ? modeNames : found;
}

KXBlendMode KXBlendMode::blendModeWithIdentifier(const QString& identifier)
{
    KXBlendMode mode;
    mode.m_identifier = find(identifier)->identifier;
    return mode;
}

std::vector<std::optional<KXBlendMode>> KXBlendMode::blendModeInstances()
{
    std::vector<std::optional<KXBlendMode>> modes;
    for (const ModeName& mode : modeNames)
        if (mode.identifier)
            modes.push_back(blendModeWithIdentifier(mode.identifier));
        else
            modes.push_back({});
    return modes;
}

QString KXBlendMode::name() const { return localized(find(m_identifier)->name); }

KXImage::Ref KXBlendMode::blend(
    const KXImage::Ref& below, const KXImage::Ref& above, double amount) const
{
    if (!below || !above || below->size() != above->size() || below->isMask() || above->isMask())
        return nullptr;
    const auto tileOf = [](const KXImage::Ref& image) {
        Tile tile;
        cv::split(image->converted(0, 32)->pixels(), tile.planes.data());
        image->colorSpace()->toWorking(tile);
        return tile;
    };
    Tile result = tileOf(below);
    blendOver(result.planes, tileOf(above).planes, nullptr, float(amount),
        blendModeNamed(m_identifier.toStdString()));
    cv::Mat pixels;
    cv::merge(result.planes, pixels);
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}
