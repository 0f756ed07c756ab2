#pragma once

#include "notifications/Notice.h"

#include <QPointF>

// What commands and keys tell the rooms that carry them out.

// Tools, object: the state of the document's window.
inline constexpr char kKXCropResetNotification[] = "kKXCropResetNotification";
inline constexpr char kKXResetToInitialMaskNotification[] = "kKXResetToInitialMaskNotification";

// The gradient on the canvas, without an object: a number of points or radians, and the way back to
// where the gradient was.
inline constexpr Notice<double> kKXChangeGradientSize{"kKXChangeGradientSize"};
inline constexpr Notice<double> kKXChangeGradientRotate{"kKXChangeGradientRotate"};
inline constexpr Notice<QPointF> kKXGradientMoveMask{"kKXGradientMoveMask"};
inline constexpr Notice<double> kKXChangeRadialGradientSize{"kKXChangeRadialGradientSize"};
inline constexpr Notice<double> kKXChangeRadialGradientFeather{"kKXChangeRadialGradientFeather"};
inline constexpr Notice<double> kKXChangeRadialGradientRotate{"kKXChangeRadialGradientRotate"};
inline constexpr Notice<double> kKXChangeRadialGradientHeight{"kKXChangeRadialGradientHeight"};
inline constexpr Notice<double> kKXChangeRadialGradientWidth{"kKXChangeRadialGradientWidth"};
inline constexpr Notice<QPointF> kKXRadialGradientMoveMask{"kKXRadialGradientMoveMask"};

// Filters. The first one has the effect as its object, the other the document.
inline constexpr Notice<QString> kKXChangeEffectTabGroup{"kKXChangeEffectTabGroup"}; // its name
inline constexpr Notice<QString> kKXScrollToEffectNotification{
    "kKXScrollToEffectNotification"}; // the effect's identifier

// Looks and layers; those of keys have the state of the window as their object, the amounts none.
inline constexpr Notice<int> KXKeySelectPresetByIndexNotification{
    "KXKeySelectPresetByIndexNotification"};
inline constexpr Notice<QString> KXKeySelectPresetGroupByIDNotification{
    "KXKeySelectPresetGroupByIDNotification"};
inline constexpr Notice<bool> KXKeyLeftOrRightArrowDidPressNotification{
    "KXKeyLeftOrRightArrowDidPressNotification"}; // true for left
inline constexpr Notice<bool> KXKeyUpOrDownArrowDidPressNotification{
    "KXKeyUpOrDownArrowDidPressNotification"}; // true for up
inline constexpr Notice<double> kKXPresetAmountDidChangeNotification{
    "kKXPresetAmountDidChangeNotification"}; // by this step
inline constexpr char kKXPresetAmountDidResetNotification[] = "kKXPresetAmountDidResetNotification";

// Tab was pressed, object: the state of the window.
inline constexpr char kKXKeyTABDidClickNotification[] = "kKXKeyTABDidClickNotification";
