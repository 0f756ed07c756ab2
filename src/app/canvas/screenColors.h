#pragma once

#include "pictures/ScreenColors.h"

class QWidget;

// Posted when the window of somebody's canvas shows other colors.
inline constexpr char kKXScreenColorsDidChange[] = "kKXScreenColorsDidChange";

// Those of the screen that the widget's window is on, for all who paint photographs in it. The
// canvas finds them out.
ScreenColors::Ref screenColorsOf(const QWidget& widget);
void setScreenColorsOf(const QWidget& widget, const ScreenColors::Ref& screen);
