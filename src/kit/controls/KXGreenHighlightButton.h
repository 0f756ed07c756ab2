#pragma once

#include "controls/KXButton.h"

// Its text turns teal under the mouse.
class KXGreenHighlightButton : public KXButton {
public:
    explicit KXGreenHighlightButton(QWidget* parent = nullptr)
        : KXButton(parent)
    {
        setMouseOverFontColor({45, 200, 194});
    }
};
