#pragma once

#include "keys/KXUnicodeService.h"

// Commands know their keys as on an English keyboard. Where signs lie elsewhere, the key at the
// same place takes over: on a German one "ö" for ";".
KXUnicodeValues localKey(const KXUnicodeValues& key); // as menus show it
KXUnicodeValues commandKey(const KXUnicodeValues& pressedKey); // back
