#include "theme/rows.h"

#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"

#include <QPainter>
#include <QTableView>
#include <QTreeView>

// The cells of a row look like one shape: only its ends are round.
static std::pair<bool, bool> roundEnds(const QStyleOptionViewItem& item)
{
    using Item = QStyleOptionViewItem;
    if (dynamic_cast<const QTableView*>(item.widget))
        return {false, false};
    bool isFirst = item.viewItemPosition != Item::Middle && item.viewItemPosition != Item::End;
    bool isLast = item.viewItemPosition != Item::Middle && item.viewItemPosition != Item::Beginning;
    if (item.direction == Qt::RightToLeft)
        std::swap(isFirst, isLast);

    // In a tree the space of the branches comes as a part of its own.
    if (const auto* tree = dynamic_cast<const QTreeView*>(item.widget)) {
        const int column = tree->columnAt(item.rect.center().x());
        const int start = tree->columnViewportPosition(column);
        isFirst = isFirst && item.rect.left() == start;
        isLast = isLast && item.rect.right() + 1 == start + tree->columnWidth(column);
    }
    return {isFirst, isLast};
}

static void paintHighlight(QPainter& painter, const QStyleOptionViewItem& item)
{
    const bool isSelected = item.state & QStyle::State_Selected;
    if (!isSelected && !isHovered(item))
        return;
    const double radius = theme().cornerRadius;
    const auto [isRoundLeft, isRoundRight] = roundEnds(item);
    const QRectF shape
        = QRectF(item.rect).adjusted(isRoundLeft ? 0 : -radius, 0, isRoundRight ? 0 : radius, 0);
    painter.save();
    painter.setClipRect(item.rect, Qt::IntersectClip);
    paintShape(painter, shape, radius,
        isSelected ? item.palette.color(QPalette::Highlight) : theme().pressed);
    painter.restore();
}

void paintRow(QPainter& painter, const QStyleOptionViewItem& row)
{
    if (row.features & QStyleOptionViewItem::Alternate)
        painter.fillRect(row.rect, row.palette.alternateBase());
    paintHighlight(painter, row);
}

void paintItem(QPainter& painter, const QStyleOptionViewItem& item)
{
    if (item.backgroundBrush.style() != Qt::NoBrush)
        painter.fillRect(item.rect, item.backgroundBrush);
    paintHighlight(painter, item);
}

void paintBranch(QPainter& painter, const QStyleOption& branch)
{
    if (!(branch.state & QStyle::State_Children))
        return;
    const bool isOpen = branch.state & QStyle::State_Open;
    const auto closed = branch.direction == Qt::RightToLeft ? Qt::LeftArrow : Qt::RightArrow;
    paintChevron(painter, middle(branch.rect, 10), isOpen ? Qt::DownArrow : closed,
        isHovered(branch) ? theme().text : theme().secondaryText);
}

void paintHeaderSection(QPainter& painter, const QStyleOptionHeader& section)
{
    painter.fillRect(section.rect, isHovered(section) ? theme().pressed : theme().field);
    const bool isColumn = section.orientation == Qt::Horizontal;
    const bool isLast = section.position == QStyleOptionHeader::End
        || section.position == QStyleOptionHeader::OnlyOneSection;
    paintEdge(painter, section.rect, isColumn ? Qt::BottomEdge : Qt::RightEdge, theme().line);
    if (isColumn && !isLast)
        paintEdge(painter, section.rect.adjusted(0, 5, 0, -5), Qt::RightEdge, theme().line);
}

void paintHeaderArrow(QPainter& painter, const QStyleOptionHeader& section)
{
    if (section.sortIndicator == QStyleOptionHeader::None)
        return;
    const bool isUp = section.sortIndicator == QStyleOptionHeader::SortUp;
    paintChevron(painter, middle(section.rect, 9), isUp ? Qt::UpArrow : Qt::DownArrow,
        theme().secondaryText);
}
