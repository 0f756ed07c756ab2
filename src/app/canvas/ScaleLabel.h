#pragma once

#include "basics/KXGuard.h"
#include "canvas/OverlayLabel.h"
#include "time/KXDelayedCall.h"

// Tells the zoom over the picture for a moment after each change.
class ScaleLabel : public OverlayLabel {
public:
    explicit ScaleLabel(QWidget* parent = nullptr);

    void showImageScale(double scale); // 1: a pixel of the picture takes one of the screen

    static QString text(double imageScale);

private:
    void fadeOut();

    KXDelayedCall m_fadeOut;
    KXGuard m_guard;
};
