#pragma once

#include <QScrollBar>

// A thin scroll bar: only its knob shows. Contents margins move the knob away from the edges.
class KXAbstractScroller : public QScrollBar {
public:
    KXAbstractScroller(
        Qt::Orientation orientation, QColor knobColor, int width = 4, int cornerRadius = 5);

    static int defaultScrollerWidth(); // what it takes from the content beside it

    QSize sizeHint() const override;

protected:
    void initStyleOption(QStyleOptionSlider* option) const override;
    void paintEvent(QPaintEvent* event) override;

private:
    const QColor m_knobColor;
    const int m_width, m_cornerRadius;
};
