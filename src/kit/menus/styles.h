#pragma once

#include "menus/KXSuperMenuSettings.h"

// How the menus and popovers of the program look. Every call gives fresh settings, which the caller
// may change.
KXSuperMenuSettings applicationStyle();
KXSuperMenuSettings applicationToolBarStyle(); // most pop-up menus
KXSuperMenuSettings applicationToolBarStyleWithArrowUp();
KXSuperMenuSettings applicationSubbarStyle();
KXSuperMenuSettings popoverWithApplicationStyleSettings();
KXSuperMenuSettings popoverWithPresetsStyleSettings();
KXSuperMenuSettings popoverWithHistoryStyleSettings();
KXSuperMenuSettings popoverWithDarkStyleSettings();

KXSuperMenuItemSettings itemApplicationStyle();
KXSuperMenuItemSettings itemApplicationToolBarStyle();
KXSuperMenuItemSettings itemApplicationSubbarStyle();
