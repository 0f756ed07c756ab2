#pragma once

class KXLayer;

// The mask of a layer on the clipboard.
void copyMask(const KXLayer& layer); // nothing where it has none
// Scaled to its picture. In another one than its own the mask lies as it was seen.
void pasteMask(KXLayer& layer);
bool canPasteMask();
