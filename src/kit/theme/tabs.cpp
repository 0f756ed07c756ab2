#include "theme/tabs.h"

#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"

#include <QPainter>
#include <QTabBar>

static const int kMark = 16; // side of a check box

static bool isSelected(const QStyleOptionTab& tab) { return tab.state & QStyle::State_Selected; }

// Where a tab touches its page.
static Qt::Edge pageEdge(QTabBar::Shape shape)
{
    switch (shape) {
    case QTabBar::RoundedSouth:
    case QTabBar::TriangularSouth:
        return Qt::TopEdge;
    case QTabBar::RoundedWest:
    case QTabBar::TriangularWest:
        return Qt::RightEdge;
    case QTabBar::RoundedEast:
    case QTabBar::TriangularEast:
        return Qt::LeftEdge;
    default:
        return Qt::BottomEdge;
    }
}

void paintTab(QPainter& painter, const QStyleOptionTab& tab)
{
    if (isSelected(tab)) {
        const Qt::Edge edge = pageEdge(tab.shape);
        const QRectF rect = tab.rect;
        const QRectF mark = edge == Qt::TopEdge ? QRectF(rect.left(), rect.top(), rect.width(), 2)
            : edge == Qt::BottomEdge ? QRectF(rect.left(), rect.bottom() - 2, rect.width(), 2)
            : edge == Qt::LeftEdge   ? QRectF(rect.left(), rect.top(), 2, rect.height())
                                     : QRectF(rect.right() - 2, rect.top(), 2, rect.height());
        paintShape(painter, mark, 1, isEnabled(tab) ? theme().accent : theme().disabledText);
    }
    if (showsFocus(tab))
        paintFocus(painter, QRectF(tab.rect).adjusted(2, 2, -2, -4), theme().cornerRadius);
}

QColor tabTextColor(const QStyleOptionTab& tab)
{
    if (!isEnabled(tab))
        return theme().disabledText;
    return isSelected(tab) || isHovered(tab) ? theme().text : theme().secondaryText;
}

void paintTabBarBase(QPainter& painter, const QStyleOptionTabBarBase& base)
{
    paintEdge(painter, base.rect, pageEdge(base.shape), theme().line);
}

void paintTabPane(QPainter& painter, const QStyleOption& pane)
{
    paintEdge(painter, pane.rect, Qt::TopEdge, theme().line);
}

void paintGroupFrame(QPainter& painter, const QStyleOption& frame)
{
    paintShape(painter, frame.rect, theme().cornerRadius + 2, {}, theme().line);
}

// The title stands over the frame.
QRect groupBoxPart(const QStyleOptionGroupBox& box, QStyle::SubControl part)
{
    const bool hasMark = box.subControls & QStyle::SC_GroupBoxCheckBox;
    const bool hasTitle = hasMark || !box.text.isEmpty();
    const int textHeight = box.fontMetrics.height();
    const QRect title(box.rect.topLeft(), QSize(box.rect.width(), std::max(textHeight, kMark)));
    QRect place = box.rect;
    if (part == QStyle::SC_GroupBoxCheckBox)
        place = {title.left(), title.top() + (title.height() - kMark) / 2, kMark, kMark};
    else if (part == QStyle::SC_GroupBoxLabel)
        place = {title.left() + (hasMark ? kMark + 6 : 0),
            title.top() + (title.height() - textHeight) / 2,
            box.fontMetrics.horizontalAdvance(box.text) + 4, textHeight};
    else if (hasTitle)
        place.setTop(title.bottom() + 7);
    return QStyle::visualRect(box.direction, box.rect, place);
}

void paintSplitter(QPainter& painter, const QStyleOption& splitter)
{
    const bool isUpright = splitter.state & QStyle::State_Horizontal; // divides left and right
    const QPointF middle = QRectF(splitter.rect).center();
    QRectF rest = splitter.rect;
    isUpright ? rest.setLeft(middle.x() - 0.5) : rest.setTop(middle.y() - 0.5);
    const bool isUsed = isHovered(splitter) || isPressed(splitter);
    paintEdge(painter, rest, isUpright ? Qt::LeftEdge : Qt::TopEdge,
        isUsed ? theme().accent : theme().line);
}
