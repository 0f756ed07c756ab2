#pragma once

#include "animation/KXAnimation.h"

#include <QPointer>
#include <QWidget>

// A section that can be folded away: hidden at first, and while it is, it takes no room.
class KXCollapsedContainer : public QWidget {
public:
    explicit KXCollapsedContainer(QWidget* parent = nullptr);

    void addContentView(QWidget* view, int separatorHeight = 0); // height of the gap under the view

    void setVisible(bool isVisible) override; // at once
    void setVisible(bool isVisible, bool animated); // in 0.3 seconds

private:
    int naturalHeight() const;
    void finish(); // after an animation, also one that was stopped

    QPointer<QWidget> m_contentView; // may end before this container
    KXAnimation m_animation;
    bool m_isExpanding = false; // while the animation runs
};
