#include "touch/touchItems.h"

#include "document/KXDocument.h"
#include "document/KXMode.h"
#include "hosts/KXSPluginModeManager.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/denoise/KXDenoiseSettings.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "tools/erase/KXEraseSettings.h"
#include "tools/masks/KXBrushSettings.h"

using namespace touch;

// ---- one of several

// As the settings of a tool tell it and are told. A filter takes its settings along.
template <class Settings, class Value>
static TouchItem option(const char* title, const char* picture, Value (Settings::*get)() const,
    void (Settings::*set)(Value), Value value)
{
    const auto settingsOf = [](KXDocument& document) {
        if constexpr (std::is_base_of_v<KXFilterSettings, Settings>)
            return document.appState()->effectSettings<Settings>();
        else
            return document.appState()->settings<Settings>();
    };
    return button(
        title, picture,
        [=](KXDocument& document) {
            if (const auto settings = settingsOf(document))
                ((*settings).*set)(value);
        },
        [=](KXDocument& document) {
            const auto settings = settingsOf(document);
            return settings && ((*settings).*get)() == value;
        });
}

static std::vector<TouchItem> denoiseItems()
{
    const auto settingsOf = [](KXDocument& document) -> KXDenoiseSettings& {
        return *document.appState()->settings<KXDenoiseSettings>();
    };
    std::vector<TouchItem> items;
    for (const KXDenoisePreset& preset : strengthPresets()) {
        const size_t index = items.size();
        items.push_back(button(
            preset.name, "",
            [=](KXDocument& document) {
                KXDenoiseSettings& settings = settingsOf(document);
                settings.applyStrengthPreset(settings.presets[index]);
            },
            [=](KXDocument& document) {
                const KXDenoiseSettings& settings = settingsOf(document);
                return settings.strength() == &settings.presets[index];
            }));
    }
    items.insert(items.end(), {gap(), done()});
    return items;
}

// ---- the hand

static TouchItem panel(const char* title, const char* picture,
    bool (KXAppStateService::*isVisible)() const, void (KXAppStateService::*show)(bool, bool))
{
    return button(
        title, picture,
        [=](KXDocument& document) {
            KXAppStateService& state = *document.appState();
            (state.*show)(!(state.*isVisible)(), true);
        },
        [=](KXDocument& document) { return (*document.appState().*isVisible)(); });
}

static std::vector<TouchItem> handItems()
{
    using State = KXAppStateService;
    std::vector<TouchItem> items{
        held("Original", "quick_compare_icon", KXUIIdQuickCompareKeyDown, KXUIIdQuickCompareKeyUp),
        command("Compare", "tb_compare_icon", KXUIIdToggleCompare), gap(),
        panel("Looks", "preset_icon", &State::isPresetsVisible, &State::setPresetsVisible),
        panel("Filters", "filters_icon", &State::isAdjustersVisible, &State::setAdjustersVisible),
        gap(), command("Undo", "tb_undo_icon", KXUIIdUndo)};
    if (!KXSPluginModeManager::sharedManager().isPluginMode())
        items.push_back(command("Crop", "tb_crop_icon", KXUIIdCrop));
    return items;
}

// ---- the table

std::vector<TouchItem> touchItemsOfMode(quint64 mode)
{
    using Brush = KXBrushSettings;
    using Clone = KXCloneAndStampSettings;
    using Eraser = KXEraseSettings;
    using Light = KXDodgeBurnSettings;
    const TouchItem showMask = command("Mask", "show_mask", KXUIIdMaskShow,
        [](KXDocument& document) { return document.appState()->settings<Brush>()->showMask(); });

    switch (mode) {
    case KXModeHand:
        return handItems();
    case KXModeBrush:
        return {sizeOfBrush(),
            option("Draw", "btn_brush", &Brush::drawState, &Brush::setDrawState, Brush::Draw),
            option("Erase", "btn_erase", &Brush::drawState, &Brush::setDrawState, Brush::Erase),
            gap(), showMask, reset(), done()};
    case KXModeGradient:
        return {showMask, gap(), reset(), done()};
    case KXModeRadial:
        return {
            showMask, command("Invert", "radial_mask", KXUIIdRadialInvert), gap(), reset(), done()};
    case KXModeClone:
        return {sizeOfBrush(),
            option("Clone", "clone_icon", &Clone::isEraseMode, &Clone::setEraseMode, false),
            option("Erase", "btn_erase", &Clone::isEraseMode, &Clone::setEraseMode, true), gap(),
            done()};
    case KXModeErase:
        return {sizeOfBrush(),
            option("Mark", "btn_brush", &Eraser::shownMode, &Eraser::setDrawMode, Eraser::Brush),
            option("Unmark", "btn_erase", &Eraser::shownMode, &Eraser::setDrawMode,
                Eraser::EraseBrush),
            gap(),
            button("Erase", "erase_icon",
                [](KXDocument& document) { document.appState()->settings<Eraser>()->erase(); }),
            done()};
    case KXModeDenoise:
        return denoiseItems();
    case KXModeDodgeBurn:
        return {option("Lighten", "dodge_icon", &Light::state, &Light::setState, Light::Dodge),
            option("Darken", "burn_icon", &Light::state, &Light::setState, Light::Burn), gap(),
            reset(), done()};
    case KXModeCrop:
    case KXModeTransform:
    case KXModeBiColor:
    case KXModeAdjGradient:
    case KXModeFilterLensCorrection:
    case KXModeFilterTransform:
        return {gap(), reset(), done()};
    default:
        return {};
    }
}
