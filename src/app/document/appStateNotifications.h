#pragma once

enum class ZoomType { In, Out, OriginalSize, Fit, DoubleSize, Percent };

// What a KXAppStateService tells, as the object of each. States of panels come as "status".
inline constexpr char kKXToolbarUpdateNotification[] = "kKXToolbarUpdateNotification";
inline constexpr char kKXTopbarPresetsVisibleChangeStateNotification[]
    = "kKXTopbarPresetsVisibleChangeStateNotification";
inline constexpr char kKXTopbarAdjustersVisibleChangeStateNotification[]
    = "kKXTopbarAdjustersVisibleChangeStateNotification";
inline constexpr char kKXAppStateShowInfoChangeNotification[]
    = "kKXAppStateShowInfoChangeNotification";
inline constexpr char kKXFilterCatalogDidChangeVisibility[] = "kKXFilterCatalogDidChangeVisibility";
inline constexpr char kKXSingleViewModeNotification[] = "kKXSingleViewModeNotification";
inline constexpr char kKXCollapseAllFiltersNotification[] = "kKXCollapseAllFiltersNotification";
inline constexpr char kKXExpandAllFiltersNotification[] = "kKXExpandAllFiltersNotification";
inline constexpr char kKXToolbarCreateNewPresetNotification[]
    = "kKXToolbarCreateNewPresetNotification";
inline constexpr char KXPresetsShowGroupsPopoverNotification[]
    = "KXPresetsShowGroupsPopoverNotification";

// The canvas. Comparing comes as "flag"; clipping marks as "coldPixelsShown", "hotPixelsShown".
inline constexpr char kKXImageFullScreenDidChangeNotification[]
    = "kKXImageFullScreenDidChangeNotification";
inline constexpr char kKXAnimatingStatusDidChange[] = "kKXAnimatingStatusDidChange";
inline constexpr char kKXTopbarCompareNotification[] = "kKXTopbarCompareNotification";
inline constexpr char kKXTopbarQuickCompareNotification[] = "kKXTopbarQuickCompareNotification";
inline constexpr char kKXClippedPixelsModeDidChangeNotification[]
    = "kKXClippedPixelsModeDidChangeNotification";
inline constexpr char kKXPreviewDidSelectedZoomNotification[]
    = "kKXPreviewDidSelectedZoomNotification"; // "type", a ZoomType; "percent"; "animated"
inline constexpr char KXZoomChangeNotification[]
    = "KXZoomChangeNotification"; // of the document: the picture has another scale
inline constexpr char kKXToolbarFocusAreaAppearanceNotification[]
    = "kKXToolbarFocusAreaAppearanceNotification";
inline constexpr char kKXToolbarFocusAreaRegionDidChangeNotification[]
    = "kKXToolbarFocusAreaRegionDidChangeNotification";
inline constexpr char kKXMaskChangeModeNotification[]
    = "kKXMaskChangeModeNotification"; // "Mode": 0 add, 1 subtract
inline constexpr char kKXRadialGradientToolDidInvertNotification[]
    = "kKXRadialGradientToolDidInvertNotification";

// The picture.
inline constexpr char kKXWorkingProcessorDidChange[] = "kKXWorkingProcessorDidChange";
inline constexpr char kKXPreviewConfigureOriginalImageNotification[]
    = "kKXPreviewConfigureOriginalImageNotification"; // "image"
inline constexpr char KXCroppedBackgroundDidBecomeValidNotification[]
    = "KXCroppedBackgroundDidBecomeValidNotification";
inline constexpr char KXCroppedLowResShouldBeUpdatedNotification[]
    = "KXCroppedLowResShouldBeUpdatedNotification";
