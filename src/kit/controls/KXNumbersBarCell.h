#pragma once

#include <QAbstractButton>

#include <functional>

// One tone of the numbers bar. A press selects it, which is its checked state.
class KXNumbersBarCell : public QAbstractButton {
public:
    KXNumbersBarCell(int number, double backgroundIntensity, QWidget* parent); // from 0 to 1

    const int number;
    std::function<void()> callback; // when the mouse enters or leaves it while it is not selected

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent*) override { }
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void mouseDidCross();

    const double m_backgroundIntensity;
};
