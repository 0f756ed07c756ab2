#include "lists/CellGrid.h"

#include <algorithm>

int CellGrid::columns() const
{
    const int room = width - insets.left() - insets.right() - spacing.width();
    return std::max(1, room / std::max(1, cell.width() + spacing.width()));
}

QSize CellGrid::size() const
{
    if (count == 0)
        return {0, 0};
    const QRect lowest = rectOfItem(count - 1);
    const QRect rightmost = rectOfItem(std::min(count, columns()) - 1);
    return {rightmost.right() + 1 - shift + spacing.width() + insets.right(),
        lowest.bottom() + 1 + insets.bottom()};
}

QRect CellGrid::rectOfItem(int index) const
{
    const int column = index % columns(), row = index / columns();
    const QPoint corner(
        shift + insets.left() + spacing.width() + column * (cell.width() + spacing.width()),
        insets.top() + row * (cell.height() + spacing.height()));
    return {corner, cell};
}

int CellGrid::indexAt(QPoint point) const
{
    const QList<int> found = indexesIn({point, QSize(1, 1)});
    return found.isEmpty() ? -1 : found.front();
}

QList<int> CellGrid::indexesIn(const QRect& rect) const
{
    const int rowHeight = std::max(1, cell.height() + spacing.height());
    const int firstRow = std::max(0, (rect.top() - insets.top()) / rowHeight);
    QList<int> found;
    for (int index = firstRow * columns(); index < count; ++index) {
        const QRect place = rectOfItem(index);
        if (place.top() > rect.bottom())
            break;
        if (place.intersects(rect))
            found.append(index);
    }
    return found;
}
