#pragma once

#include "keys/KXUnicodeService.h"

// How a key reads in a menu: "Ctrl+Shift+S", "Tab", "←". Empty without a key.
QString textOfKey(const KXUnicodeValues& key);
