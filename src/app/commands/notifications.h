#pragma once

// What commands and keys tell the rooms that carry them out.

// Tools, object: the state of the document's window.
inline constexpr char kKXCropResetNotification[] = "kKXCropResetNotification";
inline constexpr char kKXResetToInitialMaskNotification[] = "kKXResetToInitialMaskNotification";

// The gradient on the canvas, without an object. "step" is a number of points or degrees,
// "moveMask" the way back to where the gradient was.
inline constexpr char kKXChangeGradientSize[] = "kKXChangeGradientSize";
inline constexpr char kKXChangeGradientRotate[] = "kKXChangeGradientRotate";
inline constexpr char kKXGradientMoveMask[] = "kKXGradientMoveMask";
inline constexpr char kKXChangeRadialGradientSize[] = "kKXChangeRadialGradientSize";
inline constexpr char kKXChangeRadialGradientFeather[] = "kKXChangeRadialGradientFeather";
inline constexpr char kKXChangeRadialGradientRotate[] = "kKXChangeRadialGradientRotate";
inline constexpr char kKXChangeRadialGradientHeight[] = "kKXChangeRadialGradientHeight";
inline constexpr char kKXChangeRadialGradientWidth[] = "kKXChangeRadialGradientWidth";
inline constexpr char kKXRadialGradientMoveMask[] = "kKXRadialGradientMoveMask";

// Filters. The first one has the effect as its object, the others the document.
inline constexpr char kKXChangeEffectTabGroup[] = "kKXChangeEffectTabGroup"; // "tabName"
inline constexpr char kKXScrollToEffectNotification[]
    = "kKXScrollToEffectNotification"; // "effectID"
inline constexpr char kKXPipetSwitchNotification[] = "kKXPipetSwitchNotification";

// Looks and layers; those of keys have the state of the window as their object, the amounts none.
inline constexpr char KXKeySelectPresetByIndexNotification[]
    = "KXKeySelectPresetByIndexNotification"; // "kKXNotificationPresetIndex"
inline constexpr char KXKeySelectPresetGroupByIDNotification[]
    = "KXKeySelectPresetGroupByIDNotification"; // "kKXNotificationPresetGroupID"
inline constexpr char KXKeyLeftOrRightArrowDidPressNotification[]
    = "KXKeyLeftOrRightArrowDidPressNotification"; // "kKXNotificationUserInfo": true for left
inline constexpr char kKXPresetAmountDidChangeNotification[]
    = "kKXPresetAmountDidChangeNotification"; // "step"
inline constexpr char kKXPresetAmountDidResetNotification[] = "kKXPresetAmountDidResetNotification";
inline constexpr char KXKeyUpOrDownArrowDidPressNotification[]
    = "KXKeyUpOrDownArrowDidPressNotification"; // "KXNotificationUserInfoNSEventKeyCode": 30, 31

// Tab was pressed, object: the state of the window.
inline constexpr char kKXKeyTABDidClickNotification[] = "kKXKeyTABDidClickNotification";
