#include "editors/KXCurveView.h"

static constexpr int kSide = 200; // of the curve's square
static constexpr int kMostKnots = 10;
static constexpr double kLeastGap = 0.05; // from the gray point to its neighbors
static constexpr double kDropDistance = 15; // outside: a knot that is let go there goes away
static constexpr QSize kAdjusterSize(11, 14);

KXCurveView::KXCurveView(QWidget* parent)
    : KXSMouseEventTrackingView(parent)
    , m_reported(toneCurve())
{
    setFixedSize(sizeHint());
    setFocusPolicy(Qt::StrongFocus); // after a click, too, keys move the knot on
}

QSize KXCurveView::sizeHint() const { return {kSide + 10, kSide + 26}; }

void KXCurveView::setToneCurve(const KXToneCurve& curve)
{
    m_knots = curve.controlPoints;
    std::ranges::sort(m_knots, {}, &QPointF::x);
    m_power = curve.power;
    m_reported = toneCurve();
    m_activeKnot = m_activeAdjuster = m_createdKnot = kNone; // what was held may be gone
    m_keyKnot = std::min(m_keyKnot, lastKnot());
    update();
}

void KXCurveView::performChanges()
{
    update();
    if (toneCurve() == m_reported)
        return;
    m_reported = toneCurve();
    if (const auto report = action)
        report();
}

void KXCurveView::endChanging()
{
    if (const auto report = didEndChanging)
        report();
}

// ---- places

QRect KXCurveView::curveBounds() { return {5, 21, kSide, kSide}; }

static QPointF clamped(QPointF levels)
{
    return {std::clamp(levels.x(), 0.0, 1.0), std::clamp(levels.y(), 0.0, 1.0)};
}

QPointF KXCurveView::pointOf(QPointF levels)
{
    const QPointF inside = clamped(levels) * (kSide - 1);
    return QPointF(std::round(inside.x()), std::round(inside.y())) + curveBounds().topLeft();
}

QPointF KXCurveView::levelsAt(QPointF point)
{
    return (point - QPointF(curveBounds().topLeft())) / (kSide - 1);
}

int KXCurveView::knotIndexAtPoint(QPointF point) const
{
    for (int i = 0; i <= lastKnot(); ++i) {
        const QPointF distance = point - pointOf(m_knots[i]);
        if (distance.x() >= -8 && distance.x() < 9 && distance.y() >= -8 && distance.y() < 9)
            return i;
    }
    return kNone;
}

QRectF KXCurveView::rectForAdjusterIndex(int index) const
{
    const double level = index == Black ? m_knots.front().x()
        : index == White                ? m_knots.back().x()
                                        : grayLevel();
    const double center = std::round(level * kSide) + curveBounds().x();
    return {QPointF(center - kAdjusterSize.width() / 2, 0), kAdjusterSize};
}

int KXCurveView::adjusterIndexAtPoint(QPointF point) const
{
    for (int index : {Black, Gray, White}) {
        if (rectForAdjusterIndex(index).contains(point))
            return index;
    }
    return kNone;
}

// ---- knots

int KXCurveView::addKnot(QPointF point)
{
    const QPointF levels = levelsAt(point);
    if (levels != clamped(levels) || levels.x() <= m_knots.front().x()
        || levels.x() >= m_knots.back().x() || m_knots.size() >= kMostKnots)
        return kNone;
    const int index
        = int(std::ranges::count_if(m_knots, [&](QPointF knot) { return knot.x() <= levels.x(); }));
    m_knots.insert(index, levels);
    return index;
}

void KXCurveView::resetKnotAtIndex(int index)
{
    if (index == 0)
        m_knots.front() = {0, 0};
    else if (index == lastKnot())
        m_knots.back() = {1, 1};
    else
        m_knots.removeAt(index);
}

// What lies between the ends keeps its share of the way from one to the other.
static QPointF carriedAlong(QPointF knot, const QRectF& oldEnds, const QRectF& newEnds)
{
    const auto carry = [](double value, double from, double way, double newFrom, double newWay) {
        return way == 0 ? value : newFrom + (value - from) / way * newWay;
    };
    return {carry(knot.x(), oldEnds.x(), oldEnds.width(), newEnds.x(), newEnds.width()),
        carry(knot.y(), oldEnds.y(), oldEnds.height(), newEnds.y(), newEnds.height())};
}

// Refused where the gray point would get too near to an end.
void KXCurveView::moveEndKnot(int index, QPointF to)
{
    QPointF first = m_knots.front(), last = m_knots.back();
    const QRectF oldEnds(first, last);
    (index == 0 ? first : last) = to;
    const double way = last.x() - first.x();
    if (way < 2 * kLeastGap)
        return;
    m_power = std::clamp(m_power, kLeastGap / way, 1 - kLeastGap / way);

    for (int i = 1; i < lastKnot(); ++i)
        m_knots[i] = carriedAlong(m_knots[i], oldEnds, {first, last});
    m_knots.front() = first;
    m_knots.back() = last;
}

// A knot that is dragged past others changes places with them, but it stays between the ends.
void KXCurveView::moveInteriorKnot(QPointF to)
{
    const QPointF point = pointOf(to);
    int target = m_activeKnot;
    for (int i = 0; i <= lastKnot(); ++i) {
        const double x = pointOf(m_knots[i]).x();
        if (i == m_activeKnot)
            continue;
        if (point.x() >= x - 5 && point.x() < x + 6)
            return; // too near to tell them apart
        if ((x > point.x() && m_activeKnot > i && target == m_activeKnot)
            || (x < point.x() && m_activeKnot < i))
            target = i;
    }
    if (isEndKnot(target))
        return;
    m_knots.removeAt(m_activeKnot);
    m_knots.insert(target, to);
    m_activeKnot = target;
}

void KXCurveView::moveActiveKnotToPoint(QPointF point)
{
    if (m_activeKnot == kNone)
        return;
    const QPointF levels = clamped(levelsAt(point));
    if (isEndKnot(m_activeKnot))
        moveEndKnot(m_activeKnot, levels);
    else
        moveInteriorKnot(levels);
}

// ---- the points below

// The knots between the ends move along, so that the curve keeps its shape in the bent light.
void KXCurveView::setPower(double power)
{
    const double bend
        = KXToneCurvePowerFunction(power) / KXToneCurvePowerFunction(std::exchange(m_power, power));
    const double first = m_knots.front().x(), way = m_knots.back().x() - first;
    for (int i = 1; i < lastKnot() && way > 0; ++i)
        m_knots[i].setX(first + way * std::pow((m_knots[i].x() - first) / way, bend));
}

void KXCurveView::resetAdjuster(int index)
{
    if (index == Gray)
        setPower(0.5);
    else
        resetKnotAtIndex(index == Black ? 0 : lastKnot());
}

double KXCurveView::grayLevel() const
{
    return std::lerp(m_knots.front().x(), m_knots.back().x(), m_power);
}

// Against an end it pushes that along.
void KXCurveView::moveGrayPoint(double x)
{
    if (x < m_knots.front().x() + kLeastGap)
        moveEndKnot(0, {std::max(0.0, x - kLeastGap), m_knots.front().y()});
    else if (x > m_knots.back().x() - kLeastGap)
        moveEndKnot(lastKnot(), {std::min(1.0, x + kLeastGap), m_knots.back().y()});
    const double first = m_knots.front().x(), way = m_knots.back().x() - first;
    if (way >= 2 * kLeastGap)
        setPower(std::clamp((x - first) / way, kLeastGap / way, 1 - kLeastGap / way));
}

void KXCurveView::moveActiveAdjusterToPointX(double x)
{
    if (m_activeAdjuster == kNone)
        return;
    const double level = levelsAt({x, 0}).x();
    if (m_activeAdjuster == Gray)
        return moveGrayPoint(level);
    const int index = m_activeAdjuster == Black ? 0 : lastKnot();
    moveEndKnot(index, {std::clamp(level, 0.0, 1.0), m_knots[index].y()});
}

// ---- the mouse

void KXCurveView::leftMouseDown(const KXMouseEvent& event)
{
    m_activeKnot = knotIndexAtPoint(event.location);
    m_activeAdjuster = m_activeKnot == kNone ? adjusterIndexAtPoint(event.location) : kNone;
    m_isPressed = true;
    const bool isDouble = event.clickCount == 2;
    if (m_activeKnot != kNone && isDouble)
        resetKnotAtIndex(std::exchange(m_activeKnot, kNone));
    else if (m_activeAdjuster != kNone && isDouble)
        resetAdjuster(m_activeAdjuster);
    else if (m_activeKnot == kNone && m_activeAdjuster == kNone)
        m_activeKnot = m_createdKnot = addKnot(event.location);
    performChanges();
}

void KXCurveView::leftMouseDragged(const KXMouseEvent& event)
{
    moveActiveAdjusterToPointX(event.location.x());
    const bool isCreated = m_activeKnot == m_createdKnot;
    moveActiveKnotToPoint(event.location);
    if (isCreated)
        m_createdKnot = m_activeKnot;
    performChanges();
}

void KXCurveView::leftMouseUp(const KXMouseEvent& event)
{
    const QRectF around
        = QRectF(curveBounds())
              .adjusted(-kDropDistance, -kDropDistance, kDropDistance, kDropDistance);
    if (m_activeKnot != kNone && !isEndKnot(m_activeKnot) && m_activeKnot != m_createdKnot
        && !around.contains(event.location))
        resetKnotAtIndex(m_activeKnot);
    else if (m_activeKnot != kNone)
        m_keyKnot = m_activeKnot;
    else if (m_activeAdjuster != kNone)
        m_keyKnot = std::array{0, kGrayPoint, lastKnot()}[m_activeAdjuster];
    m_keyKnot = std::min(m_keyKnot, lastKnot());
    performChanges();
    letGo();
}

void KXCurveView::letGo()
{
    m_activeKnot = m_activeAdjuster = m_createdKnot = kNone;
    m_isPressed = false;
    update();
    endChanging();
}

// No release will come any more. Later, because the owner may be about to end.
void KXCurveView::hideEvent(QHideEvent*)
{
    m_letGo.start(0, [this] { letGo(); });
}
