#pragma once

#include "views/KXAbstractBackgroundView.h"

#include <functional>

// Tells when the pointer comes and goes, and when it presses.
class KXTrackingView : public KXAbstractBackgroundView {
public:
    using KXAbstractBackgroundView::KXAbstractBackgroundView;

    std::function<void(bool isEntered)> updateCallback;
    std::function<void()> selectedCallback; // without one, the press goes to the view behind

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
};

using KXMouseEnteredTrackinView = KXTrackingView;
