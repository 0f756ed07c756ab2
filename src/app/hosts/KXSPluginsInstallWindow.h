#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

// Tells that none of the programs in which this one can be used as a plug-in runs on this system,
// and where filters for this one are added.
class KXSPluginsInstallWindow : public KXAbstractOverlayWindow {
public:
    KXSPluginsInstallWindow();
};
