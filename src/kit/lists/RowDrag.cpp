/*
 * Moves one row with the pointer while the others make room, and works out which row it would
 * replace. follow() is the core: it scrolls near an edge, limits the row to the span of the
 * targets and updates the target and the gaps. The object changes no order; its owner reads the
 * target, calls letGo() and destroys it.
 */
#include "lists/RowDrag.h"

#include "lists/OutlineRow.h"
#include "lists/scrollNearEdge.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScrollArea>

RowDrag::RowDrag(const std::vector<OutlineRow*>& rows, int from,
    std::function<bool(int index)> isTarget, QScrollArea* scrollingArea, QPoint pointer)
    : m_rows(rows)
    , m_isTarget(std::move(isTarget))
    , m_from(from)
    , m_target(from)
    , m_grip(rows[from]->mapFromGlobal(pointer).y())
    , m_pointer(pointer)
    , m_scrollingArea(scrollingArea)
{
    m_rows[from]->lift();
    qApp->installEventFilter(this); // for Escape, as the row hasn't the focus
}

bool RowDrag::eventFilter(QObject*, QEvent* event)
{
    const bool isKey
        = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (!isKey || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape)
        return false;
    // Accepting the override makes Qt send Escape as a key press, which ends the drag, instead of
    // triggering a shortcut.
    event->accept();
    if (event->type() == QEvent::KeyPress) {
        // A copy, because the call may destroy this object and the function with it.
        if (const auto report = escapeKeyPressed)
            report();
    }
    return true;
}

void RowDrag::follow(QPoint pointer)
{
    m_pointer = pointer;
    if (!m_nextScrolling.isPending())
        scrollNearEdge( // first, because it takes the row along
            *m_scrollingArea, pointer, m_nextScrolling, [this] { follow(m_pointer); });

    OutlineRow* row = m_rows[m_from];
    int highest = row->place().top(), lowest = highest;
    for (int index = 0; index < int(m_rows.size()); ++index) {
        if (m_isTarget(index)) {
            const QRect place = m_rows[index]->place();
            highest = std::min(highest, place.top());
            // For a row 40 high and a last target from 100 to 160, the lowest top is 120.
            lowest = std::max(lowest, place.bottom() + 1 - row->height());
        }
    }
    const int wanted = row->parentWidget()->mapFromGlobal(pointer).y() - m_grip;
    const int top = std::clamp(wanted, highest, lowest);
    row->setShift(top - row->place().top());
    m_target = targetAt(top);
    makeRoom();
}

// A row makes room when the dragged one covers half of it.
int RowDrag::targetAt(int top) const
{
    // Compares with places and not with shifted rows, or a row making room would change the
    // answer. Both loops start at the far end, so the farthest row covered wins.
    const int bottom = top + m_rows[m_from]->height();
    for (int index = 0; index < m_from; ++index) {
        if (m_isTarget(index) && top < m_rows[index]->place().center().y())
            return index;
    }
    for (int index = int(m_rows.size()) - 1; index > m_from; --index) {
        if (m_isTarget(index) && bottom > m_rows[index]->place().center().y())
            return index;
    }
    return m_from;
}

void RowDrag::makeRoom()
{
    for (int index = 0; index < int(m_rows.size()); ++index) {
        if (index != m_from)
            m_rows[index]->glideTo(shiftFor(index));
    }
}

int RowDrag::shiftFor(int index) const
{
    // Dragging row 1 to 3 moves rows 2 and 3 up by this much; dragging 3 to 1 moves rows 1 and 2
    // down.
    const int room = m_rows[m_from]->place().height() + m_rows[m_from]->bottomOffset;
    if (m_from < index && index <= m_target)
        return -room;
    if (m_target <= index && index < m_from)
        return room;
    return 0;
}

void RowDrag::letGo()
{
    const QRect old = m_rows[m_from]->place(), taken = m_rows[m_target]->place();
    // On the way down the lower edges meet, since the rows between have moved up.
    const int top = m_target > m_from ? taken.bottom() + 1 - old.height() : taken.top();
    m_rows[m_from]->glideTo(top - old.top());
}
