#pragma once

class KXLayer;

// The mask of a layer on the clipboard.
void copyMask(const KXLayer& layer); // nothing where it has none
void pasteMask(KXLayer& layer); // scaled to its picture
bool canPasteMask();
