#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

// Thanks the user and asks for a review, or for what could be better.
class KXRateWindow : public KXTopBarLessWindow {
public:
    KXRateWindow();

    static bool canBeShown(); // where there is a link for an answer
};
