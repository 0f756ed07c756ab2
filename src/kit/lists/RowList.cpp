#include "lists/RowList.h"

#include "lists/ListContent.h"

#include <QEvent>
#include <QScrollBar>

static constexpr int edgeHeight = 40; // where a list scrolls under the pointer
static constexpr double secondsPerFrame = 1. / 60;

RowList::RowList(QWidget* parent)
    : QScrollArea(parent)
{
    auto* content = new ListContent;
    content->isSelected = [](const QWidget*) { return false; };
    content->select = [](const QWidget*) {};
    setWidget(content);
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

void RowList::setDelegate(RowListDelegate* delegate) { m_delegate = delegate; }

void RowList::reloadData()
{
    for (const auto& [row, view] : m_rows) {
        view->hide();
        view->deleteLater(); // a report of its own may have led here
    }
    m_rows.clear();
    measureRows();
    layOutRows();
}

QList<QWidget*> RowList::visibleRows() const
{
    QList<QWidget*> views;
    for (const auto& [row, view] : m_rows)
        views << view;
    return views;
}

void RowList::measureRows()
{
    m_tops = {0};
    const int count = m_delegate ? m_delegate->numberOfRows() : 0, width = viewport()->width();
    for (int row = 0; row < count; ++row)
        m_tops.push_back(m_tops.back() + m_delegate->heightOfRow(row, width));
    widget()->resize(width, m_tops.back());
}

void RowList::layOutRows()
{
    if (!isVisible())
        return;
    const int top = -widget()->y(), bottom = top + viewport()->height();
    const auto rowAt
        = [this](int y) { return int(std::ranges::upper_bound(m_tops, y) - m_tops.begin()) - 1; };
    const int first = std::max(0, rowAt(top));
    const int last = std::min(int(m_tops.size()) - 2, rowAt(bottom));
    std::erase_if(m_rows, [&](const auto& each) {
        const bool isShown = each.first >= first && each.first <= last;
        if (!isShown) {
            each.second->hide();
            each.second->deleteLater();
        }
        return !isShown;
    });
    for (int row = first; row <= last; ++row) {
        QWidget*& view = m_rows[row];
        if (!view) {
            view = m_delegate->viewForRow(row);
            static_cast<ListContent*>(widget())->adopt(view);
            view->installEventFilter(this); // it gets the drags
        }
        view->setGeometry(0, m_tops[row], widget()->width(), m_tops[row + 1] - m_tops[row]);
        view->show();
    }
}

void RowList::resizeEvent(QResizeEvent* event)
{
    QScrollArea::resizeEvent(event);
    measureRows();
    layOutRows();
}

void RowList::showEvent(QShowEvent* event)
{
    QScrollArea::showEvent(event);
    layOutRows();
}

void RowList::scrollContentsBy(int dx, int dy)
{
    QScrollArea::scrollContentsBy(dx, dy);
    layOutRows();
}

bool RowList::eventFilter(QObject* row, QEvent* event)
{
    if (event->type() == QEvent::DragMove && !m_nextScrolling.isPending())
        scrollNearEdge();
    if (event->type() == QEvent::DragLeave || event->type() == QEvent::Drop)
        m_nextScrolling.cancel();
    return QScrollArea::eventFilter(row, event);
}

// Goes on while the pointer rests there, since a drag tells only its moves.
void RowList::scrollNearEdge()
{
    const QPoint pointer = viewport()->mapFromGlobal(QCursor::pos());
    const int aboveBottom = viewport()->height() - pointer.y();
    const int speed = pointer.y() < edgeHeight ? pointer.y() - edgeHeight
        : aboveBottom < edgeHeight             ? edgeHeight - aboveBottom
                                               : 0;
    QScrollBar* bar = verticalScrollBar();
    const int value = bar->value();
    bar->setValue(value + std::clamp(speed / 3, -16, 16));
    if (bar->value() != value)
        m_nextScrolling.start(secondsPerFrame, [this] { scrollNearEdge(); });
}
