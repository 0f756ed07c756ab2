#pragma once

#include "menus/KXSuperMenu.h"

// The plain menu of the menu bar and of context menus. The window's key router performs its keys.
using KXMenu = KXSuperMenu;
