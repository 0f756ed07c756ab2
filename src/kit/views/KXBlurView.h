#pragma once

#include "views/KXAbstractBackgroundView.h"

// The rounded panel of a tool's options, over the picture.
class KXBlurView : public KXAbstractBackgroundView {
public:
    explicit KXBlurView(QWidget* parent = nullptr)
        : KXAbstractBackgroundView(parent)
    {
        setCornerRadius(10);
    }
    void setBlurEnabled(bool) { } // no effect: colors are flat
};
