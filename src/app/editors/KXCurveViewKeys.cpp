#include "editors/KXCurveView.h"

#include <QKeyEvent>

// One point of the view to the side or up, or null.
static QPointF wayOfKey(int key)
{
    switch (key) {
    case Qt::Key_Left:
        return {-1, 0};
    case Qt::Key_Right:
        return {1, 0};
    case Qt::Key_Up:
        return {0, 1};
    case Qt::Key_Down:
        return {0, -1};
    default:
        return {};
    }
}

static bool isForCurve(const QKeyEvent& key)
{
    static constexpr int others[]{
        Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Insert, Qt::Key_Delete, Qt::Key_Backspace};
    return (!wayOfKey(key.key()).isNull() || std::ranges::count(others, key.key()))
        && !(key.modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier));
}

// Its keys are not for the window's commands.
bool KXCurveView::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride)
        event->setAccepted(isForCurve(*static_cast<QKeyEvent*>(event)));
    return KXSMouseEventTrackingView::event(event);
}

void KXCurveView::keyPressEvent(QKeyEvent* event)
{
    if (!isForCurve(*event) || m_isPressed)
        return KXSMouseEventTrackingView::keyPressEvent(event);
    const int key = event->key();
    if (key == Qt::Key_PageUp)
        m_keyKnot = std::min(m_keyKnot + 1, lastKnot());
    else if (key == Qt::Key_PageDown)
        m_keyKnot = std::max(m_keyKnot - 1, kGrayPoint);
    else if (key == Qt::Key_Insert)
        addKnotByKey();
    else if (key == Qt::Key_Delete || key == Qt::Key_Backspace)
        resetByKey();
    else
        moveByKey(wayOfKey(key) * (event->modifiers() & Qt::ShiftModifier ? 10 : 1));
    performChanges();
    endChanging();
}

void KXCurveView::moveByKey(QPointF way)
{
    if (m_keyKnot == kGrayPoint)
        return moveGrayPoint(grayLevel() + levelsAt(curveBounds().topLeft() + way).x());
    m_activeKnot = m_keyKnot;
    moveActiveKnotToPoint(pointOf(m_knots[m_keyKnot]) + way);
    m_keyKnot = std::exchange(m_activeKnot, kNone);
}

// On the curve, half way to the next one.
void KXCurveView::addKnotByKey()
{
    const int before = std::clamp(m_keyKnot, 0, lastKnot() - 1);
    const double x = std::midpoint(m_knots[before].x(), m_knots[before + 1].x());
    const int steps = curveBounds().width();
    const double y = toneCurve().tableWithNumberOfElements(steps).elements[std::lround(x * steps)];
    const int added = addKnot(pointOf({x, y}));
    if (added != kNone)
        m_keyKnot = added;
}

void KXCurveView::resetByKey()
{
    if (m_keyKnot == kGrayPoint)
        return resetAdjuster(Gray);
    resetKnotAtIndex(m_keyKnot);
    m_keyKnot = std::min(m_keyKnot, lastKnot());
}
