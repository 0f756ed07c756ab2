#include "lists/BlockGrid.h"

#include "lists/ListContent.h"
#include "lists/scrollNearEdge.h"

#include <QDropEvent>
#include <QScrollBar>

#include <numeric>

BlockGrid::BlockGrid(QWidget* parent)
    : QScrollArea(parent)
{
    auto* content = new ListContent;
    content->isSelected = [](const QWidget*) { return false; };
    content->select = [](const QWidget*) {};
    setWidget(content);
    content->setAcceptDrops(true); // blocks may go while something is over them
    content->installEventFilter(this);
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

void BlockGrid::setDelegate(BlockGridDelegate* delegate) { m_delegate = delegate; }

static void takeAway(QWidget* block)
{
    block->hide();
    block->deleteLater(); // a report of its own may have led here
}

void BlockGrid::reloadData()
{
    for (const auto& [index, block] : m_blocks)
        takeAway(block);
    m_blocks.clear();
    measureBlocks();
    layOutBlocks();
}

QList<QWidget*> BlockGrid::visibleBlocks() const
{
    QList<QWidget*> blocks;
    for (const auto& [index, block] : m_blocks)
        blocks << block;
    return blocks;
}

void BlockGrid::measureBlocks()
{
    m_places.clear();
    const int count = m_delegate ? m_delegate->numberOfBlocks() : 0, all = viewport()->width();
    const int columns = count > 0 ? std::max(1, all / m_delegate->leastWidthOfBlocks()) : 1;
    const int width = all / columns;
    int top = 0;
    while (int(m_places.size()) < count)
        top = measureRow(top, width, std::min(columns, count - int(m_places.size())));
    widget()->resize(all, top);
}

// Answers where the next row begins. Below a low block there is room for more of them beside a high
// one; the last of each column ends with the row.
int BlockGrid::measureRow(int top, int width, int columns)
{
    const int count = m_delegate->numberOfBlocks(), first = int(m_places.size());
    for (int column = 0; column < columns; ++column)
        m_places.emplace_back(
            column * width, top, width, m_delegate->heightOfBlock(first + column, width));
    std::vector<int> lowest(columns); // the last block of each column
    std::iota(lowest.begin(), lowest.end(), first);
    const auto endOf = [this](int index) { return m_places[index].bottom() + 1; };
    const int bottom = endOf(std::ranges::max(lowest, {}, endOf));

    for (int index = first + columns; index < count; ++index) {
        int& above = *std::ranges::min_element(lowest, {}, endOf);
        const int height = m_delegate->heightOfBlock(index, width);
        if (endOf(above) + height >= bottom)
            break;
        m_places.emplace_back(m_places[above].x(), endOf(above), width, height);
        above = index;
    }
    for (const int index : lowest)
        m_places[index].setBottom(bottom - 1);
    return bottom;
}

void BlockGrid::layOutBlocks()
{
    if (!isVisible())
        return;
    const QRect shown(-widget()->pos(), viewport()->size());
    const auto isShown = [&](int index) {
        return index < int(m_places.size()) && m_places[index].intersects(shown);
    };
    std::erase_if(m_blocks, [&](const auto& each) {
        const bool isHidden = !isShown(each.first);
        if (isHidden)
            takeAway(each.second);
        return isHidden;
    });
    QWidget* last = widget();
    for (int index = 0; index < int(m_places.size()); ++index) {
        if (!isShown(index))
            continue;
        QWidget*& block = m_blocks[index];
        if (!block) {
            block = m_delegate->viewForBlock(index);
            static_cast<ListContent*>(widget())->adopt(block);
        }
        block->setGeometry(m_places[index]);
        block->show();
        last = placeInTabOrder(last, block);
    }
}

void BlockGrid::resizeEvent(QResizeEvent* event)
{
    QScrollArea::resizeEvent(event);
    measureBlocks();
    layOutBlocks();
}

void BlockGrid::showEvent(QShowEvent* event)
{
    QScrollArea::showEvent(event);
    layOutBlocks();
}

void BlockGrid::scrollContentsBy(int dx, int dy)
{
    QScrollArea::scrollContentsBy(dx, dy);
    layOutBlocks();
}

// ---- what is dragged over the blocks

int BlockGrid::indexAt(QPoint point) const
{
    for (const auto& [index, block] : m_blocks)
        if (block->geometry().contains(point))
            return index;
    return -1;
}

bool BlockGrid::eventFilter(QObject* content, QEvent* event)
{
    switch (event->type()) {
    case QEvent::DragEnter:
    case QEvent::DragMove: {
        auto* drag = static_cast<QDropEvent*>(event);
        drag->setAccepted(m_delegate && m_delegate->isWelcome(*drag->mimeData()));
        if (drag->isAccepted())
            followDrag();
        return true;
    }
    case QEvent::DragLeave:
        m_nextScrolling.cancel();
        m_delegate->dragDidMove(nullptr, {});
        return true;
    case QEvent::Drop:
        event->accept();
        drop(*static_cast<QDropEvent*>(event));
        return true;
    default:
        return QScrollArea::eventFilter(content, event);
    }
}

void BlockGrid::followDrag()
{
    const QPoint point = widget()->mapFromGlobal(QCursor::pos());
    const int index = indexAt(point);
    QWidget* block = index < 0 ? nullptr : m_blocks[index];
    m_delegate->dragDidMove(block, block ? block->mapFromParent(point) : QPoint());
    if (!m_nextScrolling.isPending())
        scrollNearEdge(*this, QCursor::pos(), m_nextScrolling, [this] { followDrag(); });
}

void BlockGrid::drop(const QDropEvent& event)
{
    m_nextScrolling.cancel();
    m_delegate->dragDidMove(nullptr, {});
    const QPoint point = event.position().toPoint();
    const int index = indexAt(point);
    if (index >= 0)
        m_delegate->didDrop(
            *event.mimeData(), index, m_blocks[index], m_blocks[index]->mapFromParent(point));
}
