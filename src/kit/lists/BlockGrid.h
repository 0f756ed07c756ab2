#pragma once

#include "time/KXDelayedCall.h"

#include <QScrollArea>

#include <map>

class QDropEvent;
class QMimeData;

class BlockGridDelegate {
public:
    virtual ~BlockGridDelegate() = default;
    virtual int numberOfBlocks() = 0;
    virtual int leastWidthOfBlocks() = 0; // as many as fit stand side by side
    virtual int heightOfBlock(int index, int width) = 0;
    virtual QWidget* viewForBlock(int index) = 0; // the grid owns it

    // Something is dragged over the blocks: whether it may be dropped, where it is now (null: it
    // has left), and where it was dropped.
    virtual bool isWelcome(const QMimeData&) { return false; }
    virtual void dragDidMove(QWidget* /*block*/, QPoint /*in it*/) { }
    virtual void didDrop(const QMimeData&, int /*index*/, QWidget* /*block*/, QPoint /*in it*/) { }
};

// Views of one width and different heights side by side, in rows. Low ones stand below each other
// where one beside them is high. Only those that show exist, so that thousands are no burden. The
// grid scrolls while something is dragged near its edges.
class BlockGrid : public QScrollArea {
public:
    explicit BlockGrid(QWidget* parent = nullptr);

    void setDelegate(BlockGridDelegate* delegate);
    void reloadData(); // makes the views anew and stays at its place
    QList<QWidget*> visibleBlocks() const; // in their order

protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    bool eventFilter(QObject* content, QEvent* event) override;

private:
    void measureBlocks();
    int measureRow(int top, int width, int columns);
    void layOutBlocks();
    int indexAt(QPoint point) const; // in the content; -1 where no block shows
    void followDrag();
    void drop(const QDropEvent& event);

    BlockGridDelegate* m_delegate = nullptr;
    std::vector<QRect> m_places; // they fill their rows
    std::map<int, QWidget*> m_blocks; // those that show
    KXDelayedCall m_nextScrolling;
};
