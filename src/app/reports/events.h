#pragma once

#include "reports/KXTrackUserAction.h"
#include "reports/labels.h"

// Called, it makes the event, with another label where the caller has one:
// KXEditImageScreenAction::cropToolApply().fire(), KXGenericAction::openImageAddingLabel(x).fire().
struct UserEvent {
    const char* key;
    const char* label = nullptr;

    KXTrackUserAction operator()() const { return (*this)(label); }
    KXTrackUserAction operator()(const QString& otherLabel) const
    {
        return KXTrackUserAction::eventKeyed(key, otherLabel);
    }
};

namespace KXAppLaunchAction {
inline constexpr UserEvent standaloneExecution{
    "Load IS_At Launch_App Launched", KXTrackedAppLaunchMode::asStandalone};
inline constexpr UserEvent executedAsPluginNamed{"Load IS_At Launch_App Launched"};
inline constexpr UserEvent openSampleImage{"Load IS_Welcome Screen_Open Sample Image"};
}

namespace KXEditImageScreenAction {
using KXTrackedEventLabel::apply, KXTrackedEventLabel::cancel, KXTrackedEventLabel::resetAll;
inline constexpr UserEvent startEditing{"Edit IS_Global_Start Editing"};
inline constexpr UserEvent exportToImage{
    "Edit IS_Global_Export-Share", KXTrackedExportName::exportedToImage};
inline constexpr UserEvent exportTo{"Edit IS_Global_Export-Share"};
inline constexpr UserEvent presetSelected{"Edit IS_Presets Panel_Preset Selected"};
inline constexpr UserEvent presetCategorySelectied{"Edit IS_Presets Panel_Presets Category"};
inline constexpr UserEvent cropToolApply{"Edit IS_Topbar-Menu_Crop Tool", apply};
inline constexpr UserEvent cropToolCanceled{"Edit IS_Topbar-Menu_Crop Tool", cancel};
inline constexpr UserEvent freeTransformToolApply{"Edit IS_Topbar-Menu_Free Transform Tool", apply};
inline constexpr UserEvent freeTransformToolCanceled{
    "Edit IS_Topbar-Menu_Free Transform Tool", cancel};
inline constexpr UserEvent cloneAndStampToolApply{"Edit IS_Topbar-Menu_Clone & Stamp Tool", apply};
inline constexpr UserEvent cloneAndStampToolCanceled{
    "Edit IS_Topbar-Menu_Clone & Stamp Tool", cancel};
inline constexpr UserEvent eraseToolApply{"Edit IS_Topbar-Menu_Erase Tool", apply};
inline constexpr UserEvent eraseToolCanceled{"Edit IS_Topbar-Menu_Erase Tool", cancel};
inline constexpr UserEvent usedPlugin{"Edit IS_Topbar-Menu_Plugin Used"};
inline constexpr UserEvent singleViewMode{"Edit IS_Topbar-Menu_Single View Mode"};
inline constexpr UserEvent addCustomPresetPack{"Edit IS_Topbar-Menu_Add CustomPresetPack"};
inline constexpr UserEvent presetCreation{"Edit IS_Edit Panel_Preset Created"};
inline constexpr UserEvent filterAdded{"Edit IS_Edit Panel_Filter Added"};
inline constexpr UserEvent filterRemoved{"Edit IS_Edit Panel_Filter Removed"};
inline constexpr UserEvent filterBlendSelection{"Edit IS_Edit Panel_Filter Blend Selected"};
inline constexpr UserEvent filterReset{"Edit IS_Edit Panel_Reset Filters"};
inline constexpr UserEvent filterResetAll{"Edit IS_Edit Panel_Reset Filters", resetAll};
inline constexpr UserEvent layerAdded{"Edit IS_Edit Panel_Layer Added"};
inline constexpr UserEvent layerRemoved{"Edit IS_Edit Panel_Layer Removed"};
inline constexpr UserEvent layerBlendSelection{"Edit IS_Edit Panel_Layer Blend Selected"};
inline constexpr UserEvent luminosityMaskCreation{"Edit IS_Edit Panel_Create LuminosityMask"};
inline constexpr UserEvent gradientMaskApplied{"Edit IS_Edit Panel_Gradient Mask", apply};
inline constexpr UserEvent gradientMaskCancelled{"Edit IS_Edit Panel_Gradient Mask", cancel};
inline constexpr UserEvent radialMaskApplied{"Edit IS_Edit Panel_Radial Mask", apply};
inline constexpr UserEvent radialMaskCancelled{"Edit IS_Edit Panel_Radial Mask", cancel};
inline constexpr UserEvent maskingBrushApplied{"Edit IS_Edit Panel_Masking Brush", apply};
inline constexpr UserEvent maskingBrushCancelled{"Edit IS_Edit Panel_Masking Brush", cancel};
inline constexpr UserEvent transformApplied{"Edit IS_Edit Panel_Transform", apply};
inline constexpr UserEvent transformCancelled{"Edit IS_Edit Panel_Transform", cancel};
inline constexpr UserEvent lensCorrectionApplied{"Edit IS_Edit Panel_Lens Correction", apply};
inline constexpr UserEvent lensCorrectionCancelled{"Edit IS_Edit Panel_Lens Correction", cancel};
}

namespace KXGenericAction {
inline constexpr UserEvent openImageInRAWUndefined{"Open Image"};
inline constexpr UserEvent openImageAddingLabel{"Open Image"};
inline constexpr UserEvent batchProcessingProcessed{
    "Batch Processing", KXTrackedEventLabel::processed};
inline constexpr UserEvent batchProcessingCanceled{"Batch Processing", KXTrackedEventLabel::cancel};
inline constexpr UserEvent batchProcessingWithLabel{"Batch Processing"};

inline KXTrackUserAction openImageInRAW(bool isRaw)
{
    return openImageAddingLabel(isRaw ? KXTrackedEventLabel::raw : KXTrackedEventLabel::nonRAW);
}
}
