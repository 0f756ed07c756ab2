#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

// Tells in which other programs this one can be used as a plug-in. None of them runs on this system,
// so that there is nothing to install.
class KXSPluginsInstallWindow : public KXAbstractOverlayWindow {
public:
    KXSPluginsInstallWindow();
};
