/*
 * Computes where a popover stands, with plain rectangles and no widgets. popoverPlace() picks the
 * side of the anchor, puts the body there, pushes it inside the window and sets the arrow last,
 * because only then is it known how far the body was moved. QRect's right() and bottom() name the
 * last pixel inside, so the outer edge there is one more.
 */
#include "popovers/PopoverPlace.h"

static const int distanceFromWindowEdge = 4;

static Qt::Edge sideForDirection(int direction)
{
    return direction == 2 ? Qt::RightEdge
        : direction == 4  ? Qt::LeftEdge
        : direction == 16 ? Qt::TopEdge
                          : Qt::BottomEdge;
}

static Qt::Edge opposite(Qt::Edge edge)
{
    return edge == Qt::TopEdge   ? Qt::BottomEdge
        : edge == Qt::BottomEdge ? Qt::TopEdge
        : edge == Qt::LeftEdge   ? Qt::RightEdge
                                 : Qt::LeftEdge;
}

static bool isUpright(Qt::Edge side) { return side == Qt::TopEdge || side == Qt::BottomEdge; }

static int roomAt(Qt::Edge side, const QRect& anchor, const QRect& limits)
{
    return side == Qt::TopEdge   ? anchor.top() - limits.top()
        : side == Qt::BottomEdge ? limits.bottom() - anchor.bottom()
        : side == Qt::LeftEdge   ? anchor.left() - limits.left()
                                 : limits.right() - anchor.right();
}

// Changes sides only if the body doesn't fit and the other side has more room. For a height of 200
// with 150 points on the wished side, 120 on the other one change nothing, but 180 do.
static Qt::Edge sideOfAnchor(int direction, const QRect& anchor, QSize size, const QRect& limits)
{
    const Qt::Edge wished = sideForDirection(direction);
    const int needed = isUpright(wished) ? size.height() : size.width();
    const int room = roomAt(wished, anchor, limits);
    return room < needed && room < roomAt(opposite(wished), anchor, limits) ? opposite(wished)
                                                                            : wished;
}

// The point of the body that touches the middle of the anchor's side, but for the arrow between.
static QPoint bodyCorner(Qt::Edge side, const QRect& anchor, QSize size, QPoint pointAtArrow)
{
    const QPoint centered = anchor.center() - pointAtArrow;
    return side == Qt::TopEdge   ? QPoint(centered.x(), anchor.top() - size.height())
        : side == Qt::BottomEdge ? QPoint(centered.x(), anchor.bottom() + 1)
        : side == Qt::LeftEdge   ? QPoint(anchor.left() - size.width(), centered.y())
                                 : QPoint(anchor.right() + 1, centered.y());
}

// Left and top come last and would win if the body were too large; popoverPlace() bounds the size
// before, so all four edges fit.
static QRect movedInside(QRect body, const QRect& limits)
{
    body.moveRight(std::min(body.right(), limits.right()));
    body.moveBottom(std::min(body.bottom(), limits.bottom()));
    body.moveLeft(std::max(body.left(), limits.left()));
    body.moveTop(std::max(body.top(), limits.top()));
    return body;
}

// Points at the middle of the anchor as far as the body allows. With a body from 100 to 299 and 20
// for aside, x stays between 120 and 279, so an anchor centered at 50 gets its arrow at 120.
static QPoint arrowTip(Qt::Edge side, const QRect& anchor, const QRect& body, int aside, int depth)
{
    const auto between = [=](int value, int first, int last) {
        return std::max(first + aside, std::min(value, last - aside));
    };
    const int x = between(anchor.center().x(), body.left(), body.right());
    const int y = between(anchor.center().y(), body.top(), body.bottom());
    return side == Qt::TopEdge   ? QPoint(x, body.bottom() + 1 + depth)
        : side == Qt::BottomEdge ? QPoint(x, body.top() - depth)
        : side == Qt::LeftEdge   ? QPoint(body.right() + 1 + depth, y)
                                 : QPoint(body.left() - depth, y);
}

PopoverPlace popoverPlace(
    const PopoverWish& wish, const KXSuperMenuSettings& settings, const QRect& window)
{
    const int depth = settings.arrowSize.height();
    const int away = distanceFromWindowEdge;
    const QRect limits = window.marginsRemoved({away, away, away, away});
    const QRect anchor = wish.anchor.marginsAdded(settings.offsetsFromPositionView);
    // Leaves room for the arrow between anchor and body. With an anchor ending at 99 and a depth
    // of 10, a body below starts at 110 and its arrow tip is at 100, unless the body is moved.
    const QRect reached = anchor.marginsAdded({depth, depth, depth, depth});
    const QSize size = wish.size.boundedTo(limits.size());

    const Qt::Edge side = sideOfAnchor(wish.direction, reached, size, limits);
    const QPoint pointAtArrow = wish.pointAtArrow.value_or(QRect({}, size).center());
    // The offset is added after the side is chosen and before the body is moved inside, so it
    // can't push the popover out of the window.
    const QPoint corner = bodyCorner(side, reached, size, pointAtArrow) + settings.popoverOffset;
    const QRect body = movedInside({corner, size}, limits);

    // Keeps the foot of the arrow off the rounded corners: a radius of 8 and an arrow 24 wide make
    // 20.
    const int aside = settings.cornerRadius + settings.arrowSize.width() / 2;
    return {body, opposite(side), arrowTip(side, anchor, body, aside, depth)};
}
