#pragma once

#include "views/KXAbstractBackgroundView.h"

#include <functional>

// Tells when the pointer comes and goes, when it presses and when it wants a menu.
class KXTrackingView : public KXAbstractBackgroundView {
public:
    using KXAbstractBackgroundView::KXAbstractBackgroundView;

    std::function<void(bool isEntered)> updateCallback;
    std::function<void()> selectedCallback; // without one, the press goes to the view behind
    std::function<void(const QMouseEvent* press)> menuCallback; // null: asked for by the keyboard

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
};

using KXMouseEnteredTrackinView = KXTrackingView;
