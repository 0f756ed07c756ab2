#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

class QLabel;

// Writes the rules for commands into a file, and reads changed ones to try them.
class KXUIConfiguratorWindow : public KXAbstractOverlayWindow {
public:
    KXUIConfiguratorWindow();

    QLabel* messageLabel = nullptr;
};
