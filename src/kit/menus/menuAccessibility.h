#pragma once

// Lets screen readers find menu items by their titles as they are, with state and keys. Qt's own
// way takes the "&" of "Dodge & Burn" for the mark of a key.
void makeMenusAccessible();
