#pragma once

#include "notifications/Notice.h"
#include "tables/ToolKind.h"

#include <memory>

class KXImage;
class KXImageEffect;

// What a KXAppStateService tells, as the object of each.

// Panels. Those with a value tell whether they are shown now.
inline constexpr char kKXToolbarUpdateNotification[] = "kKXToolbarUpdateNotification";
inline constexpr Notice<bool> kKXTopbarPresetsVisibleChangeStateNotification{
    "kKXTopbarPresetsVisibleChangeStateNotification"};
inline constexpr Notice<bool> kKXTopbarAdjustersVisibleChangeStateNotification{
    "kKXTopbarAdjustersVisibleChangeStateNotification"};
inline constexpr char kKXAppStateShowInfoChangeNotification[]
    = "kKXAppStateShowInfoChangeNotification";
inline constexpr char kKXTouchStripDidChangeVisibility[] = "kKXTouchStripDidChangeVisibility";
inline constexpr char kKXFilterCatalogDidChangeVisibility[] = "kKXFilterCatalogDidChangeVisibility";
inline constexpr char kKXSingleViewModeNotification[] = "kKXSingleViewModeNotification";
inline constexpr char kKXCollapseAllFiltersNotification[] = "kKXCollapseAllFiltersNotification";
inline constexpr char kKXExpandAllFiltersNotification[] = "kKXExpandAllFiltersNotification";
inline constexpr char kKXToolbarCreateNewPresetNotification[]
    = "kKXToolbarCreateNewPresetNotification";
inline constexpr char KXPresetsShowGroupsPopoverNotification[]
    = "KXPresetsShowGroupsPopoverNotification";

// Files were brought during the first-run tour: photographs (true) or a kept document.
inline constexpr Notice<bool> kKXOnboardingAutoCompleteNotification{
    "kKXOnboardingAutoCompleteNotification"};

// The canvas.
enum class ZoomType { In, Out, OriginalSize, Fit, DoubleSize, Percent };
struct ZoomRequest {
    ZoomType type = ZoomType::Fit;
    double percent = 0; // only for that type
    bool isAnimated = true;
};
inline constexpr Notice<ZoomRequest> zoomRequested{"kKXPreviewDidSelectedZoomNotification"};
inline constexpr char KXZoomChangeNotification[]
    = "KXZoomChangeNotification"; // of the document: the picture has another scale

// Comparing is on (true) or off, until the next click or for as long as it is held.
inline constexpr Notice<bool> kKXTopbarCompareNotification{"kKXTopbarCompareNotification"};
inline constexpr Notice<bool> kKXTopbarQuickCompareNotification{
    "kKXTopbarQuickCompareNotification"};

// Marks on black (cold) or white (hot) pixels were switched.
inline constexpr char kKXClippedPixelsModeDidChangeNotification[]
    = "kKXClippedPixelsModeDidChangeNotification";

inline constexpr char kKXImageFullScreenDidChangeNotification[]
    = "kKXImageFullScreenDidChangeNotification";
inline constexpr char kKXAnimatingStatusDidChange[] = "kKXAnimatingStatusDidChange";

// The canvas shows this above the hand; null: it doesn't any more.
inline constexpr Notice<MakeCanvasTool> kKXToolbarFocusAreaAppearanceNotification{
    "kKXToolbarFocusAreaAppearanceNotification"};
inline constexpr char kKXEffectAboveHandDidChange[] = "kKXEffectAboveHandDidChange";

enum class MaskMode { Add, Subtract };
inline constexpr Notice<MaskMode> kKXMaskChangeModeNotification{"kKXMaskChangeModeNotification"};
inline constexpr char kKXRadialGradientToolDidInvertNotification[]
    = "kKXRadialGradientToolDidInvertNotification";

// The picture.
inline constexpr char kKXWorkingProcessorDidChange[] = "kKXWorkingProcessorDidChange";
inline constexpr Notice<std::shared_ptr<KXImage>> kKXPreviewConfigureOriginalImageNotification{
    "kKXPreviewConfigureOriginalImageNotification"};
inline constexpr char KXCroppedBackgroundDidBecomeValidNotification[]
    = "KXCroppedBackgroundDidBecomeValidNotification";
inline constexpr char KXCroppedLowResShouldBeUpdatedNotification[]
    = "KXCroppedLowResShouldBeUpdatedNotification";
