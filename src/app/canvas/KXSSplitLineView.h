#pragma once

#include "views/KXSMouseEventTrackingView.h"

#include <QPointer>

// The line between two pictures that are compared. The view is wider than the line, so that the
// mouse finds it; with the focus, arrow keys move it. The wheel is for the picture below.
class KXSSplitLineView : public KXSMouseEventTrackingView {
public:
    explicit KXSSplitLineView(QWidget* parent = nullptr);

    double lineWidth() const { return m_lineWidth; }
    void setLineWidth(double width); // 0: as wide as the view

    std::function<void(int direction)> arrowKeyBlock; // -1 to the left, 1 to the right
    QPointer<QWidget> pictureBelow;

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    double m_lineWidth = 4;
};
