#pragma once

#include "time/KXDelayedCall.h"

#include <QWidget>

// A turning arc that says "busy".
class KXSSpinner : public QWidget {
public:
    explicit KXSSpinner(QWidget* parent = nullptr);

    void startAnimation();
    void stopAnimation();
    bool isAnimating() const { return m_isAnimating; }
    void setClockwise(bool isClockwise); // true at first

    QSize sizeHint() const override { return {20, 20}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    void turn(); // as long as anybody can see it

    bool m_isAnimating = false, m_isClockwise = true;
    double m_beginning = 0;
    KXDelayedCall m_nextFrame;
};
