#pragma once

#include "time/KXDelayedCall.h"

#include <QObject>
#include <QPoint>

#include <functional>
#include <vector>

class OutlineRow;
class QScrollArea;

// Takes a row along with the pointer, while the others make room for it.
class RowDrag : public QObject {
public:
    // The row is seized where the pointer is on the screen, and changes places with the targets.
    RowDrag(const std::vector<OutlineRow*>& rows, int from, std::function<bool(int index)> isTarget,
        QScrollArea* scrollingArea, QPoint pointer);

    std::function<void()> escapeKeyPressed; // may end the drag

    void follow(QPoint pointer);
    void letGo(); // the row glides to the room that was made for it
    int from() const { return m_from; }
    int target() const { return m_target; } // the index that the row would take

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    int targetAt(int top) const; // of the row that is dragged
    void makeRoom();
    int shiftFor(int index) const;

    const std::vector<OutlineRow*> m_rows;
    const std::function<bool(int index)> m_isTarget;
    const int m_from;
    int m_target;
    int m_grip; // from the top of the row to the pointer
    QPoint m_pointer;
    QScrollArea* const m_scrollingArea;
    KXDelayedCall m_nextScrolling;
};
