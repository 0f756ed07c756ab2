#pragma once

#include "keys/KXUnicodeService.h"

class QMenuBar;

// Performs the item of the menu bar's menus that has this key. A disabled item keeps its key from
// others; false when there is none.
bool performKeyEquivalent(const QMenuBar* menuBar, const KXUnicodeValues& key);
