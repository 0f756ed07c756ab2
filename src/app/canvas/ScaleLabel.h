#pragma once

#include "basics/KXGuard.h"
#include "canvas/OverlayLabel.h"
#include "time/KXDelayedCall.h"

// Tells the zoom over the picture for a moment after each change, and other short news.
class ScaleLabel : public OverlayLabel {
public:
    explicit ScaleLabel(QWidget* parent = nullptr);

    void showImageScale(double scale); // 1: a pixel of the picture takes one of the screen

    void showNews(const QString& news); // a little longer

    static QString text(double imageScale);

private:
    void showFor(double seconds, const QString& text);
    void fadeOut();

    KXDelayedCall m_fadeOut;
    KXGuard m_guard;
};
