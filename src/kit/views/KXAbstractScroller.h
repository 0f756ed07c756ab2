#pragma once

#include <QScrollBar>

// A thin scroll bar over the edge of the content, so that nothing moves when it comes and goes.
// Only its knob shows. Contents margins move the knob away from the edges.
class KXAbstractScroller : public QScrollBar {
public:
    KXAbstractScroller(
        Qt::Orientation orientation, QColor knobColor, int width = 4, int cornerRadius = 5);

    static int defaultScrollerWidth(); // what it covers of the content

    QSize sizeHint() const override;

protected:
    void initStyleOption(QStyleOptionSlider* option) const override;
    void paintEvent(QPaintEvent* event) override;

private:
    const QColor m_knobColor;
    const int m_width, m_cornerRadius;
};
