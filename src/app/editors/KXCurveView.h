#pragma once

#include "effects/KXToneCurve.h"
#include "time/KXDelayedCall.h"
#include "views/KXSMouseEventTrackingView.h"

#include <QColor>

// A tone curve to be drawn with the mouse. A click puts a knot on it, a double click takes one away
// again, and so does dragging it out. Below are the black, the gray and the white point: the first
// and the last knot, and between them the level that becomes middle gray.
// The arrow keys move what was touched last, the page keys choose another one, Insert adds a knot
// behind it and Delete takes it away.
class KXCurveView : public KXSMouseEventTrackingView {
public:
    explicit KXCurveView(QWidget* parent = nullptr);

    KXToneCurve toneCurve() const { return KXToneCurve::curveWithPoints(m_knots, m_power); }
    void setToneCurve(const KXToneCurve& curve); // without a report; ends a drag
    std::function<void()> action; // the user has changed the curve, also in the middle of a drag
    std::function<void()> didEndChanging; // the mouse was let go, or a key has done its work
    bool isPressed() const { return m_isPressed; }

    QColor curveColor = Qt::white;
    struct AdditionalCurve { // behind the other one
        KXToneCurve curve;
        QColor color;
    };
    std::vector<AdditionalCurve> additionalCurves;

    static QRect curveBounds(); // in view points with y up
    QSize sizeHint() const override;

protected:
    bool event(QEvent* event) override;
    void focusInEvent(QFocusEvent*) override { update(); }
    void focusOutEvent(QFocusEvent*) override { update(); }
    void keyPressEvent(QKeyEvent* event) override;
    void leftMouseDown(const KXMouseEvent& event) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent& event) override;
    void hideEvent(QHideEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    enum Adjuster { Black, Gray, White };
    static constexpr int kNone = -1;
    static constexpr int kGrayPoint = -1; // among the knots that keys can choose

    static QPointF pointOf(QPointF levels); // a whole one of the curve's square
    static QPointF levelsAt(QPointF point);
    int lastKnot() const { return int(m_knots.size()) - 1; }
    bool isEndKnot(int index) const { return index == 0 || index == lastKnot(); }
    int knotIndexAtPoint(QPointF point) const;
    QRectF rectForAdjusterIndex(int index) const;
    int adjusterIndexAtPoint(QPointF point) const;

    int addKnot(QPointF point);
    void resetKnotAtIndex(int index);
    void resetAdjuster(int index);
    void setPower(double power);
    void moveEndKnot(int index, QPointF to);
    void moveInteriorKnot(QPointF to);
    void moveActiveKnotToPoint(QPointF point);
    void moveActiveAdjusterToPointX(double x);
    double grayLevel() const;
    void moveGrayPoint(double x);
    void performChanges();
    void letGo();
    void endChanging();

    bool isChosenForKeys(int knot) const { return hasFocus() && !m_isPressed && knot == m_keyKnot; }
    void moveByKey(QPointF way);
    void addKnotByKey();
    void resetByKey();

    void drawGrid(QPainter& painter) const;
    void drawToneCurve(QPainter& painter, const KXToneCurve& curve, const QColor& color) const;
    void drawKnots(QPainter& painter) const;
    void drawAdjusters(QPainter& painter) const;

    QList<QPointF> m_knots{{0, 0}, {1, 1}}; // levels from 0 to 1, from left to right
    double m_power = 0.5; // where the gray point stands between the others
    KXToneCurve m_reported; // what the receiver of the action knows

    int m_activeKnot = kNone, m_activeAdjuster = kNone; // while pressed
    int m_createdKnot = kNone; // by this press
    bool m_isPressed = false;
    int m_keyKnot = 0; // moved by the arrow keys
    KXDelayedCall m_letGo;
};
