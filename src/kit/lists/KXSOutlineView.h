#pragma once

#include "animation/KXAnimation.h"
#include "controllers/KXBundleViewController.h"
#include "time/KXDelayedCall.h"

#include <QScrollArea>

#include <memory>
#include <optional>
#include <vector>

class OutlineRow;
class RowDrag;

// A list left its top (true) or came back there.
inline constexpr Notice<bool> kKXSOutlineViewDidChangeStateScrollNotification{
    "kKXSOutlineViewDidChangeStateScrollNotification"};

// What a list shows and what happens in it. The list counts all rows, also hidden ones.
class KXSOutlineViewDelegate {
public:
    using Item = KXBundleViewController;

    virtual ~KXSOutlineViewDelegate() = default;
    virtual int numberOfPreloadChilds() = 0; // asked again at each reconfigure
    virtual std::shared_ptr<Item> child(int index) = 0; // once for each row
    virtual void reconfigureItem(Item*, int /*atIndex*/) { }
    virtual bool isViewHiddenForItem(Item*) { return false; }
    virtual int bottomOffsetForItem(Item*) { return 0; } // space to the next row, may be negative

    // The user drops a row at the place of another one. The rows stay and their contents move, so
    // the delegate answers by reconfiguring. Without an answer the dropped row glides back.
    virtual bool isItemDragable(Item*) { return false; } // the others keep their places
    virtual void didDropItemFromIndex(int /*from*/, int /*toIndex*/) { }

    // By a click, Return or Space. The event is never null and tells the modifiers.
    virtual void didSelectItemAtIndex(int /*index*/, const QMouseEvent* /*withEvent*/) { }
};

// Rows below each other, each the content view of a controller and as high as it wants to be. A row
// is announced as selected while its content view has the property "selected".
class KXSOutlineView : public QScrollArea {
public:
    explicit KXSOutlineView(QWidget* parent = nullptr);
    ~KXSOutlineView() override;

    void setDelegate(KXSOutlineViewDelegate* delegate); // null takes the rows away
    void reloadData(); // makes all rows anew
    void reconfigureItems(); // ends a drag without a drop
    void setScrollEnabled(bool enabled); // false: as tall as its rows, what lies around it scrolls

    QList<KXBundleViewController*> items() const; // also those of hidden rows
    QRect rectOfItem(const KXBundleViewController* item) const; // in the list; null while hidden
    void scrollRectToVisible(QRect rect); // smoothly
    void scrollToBottom();
    void dropItem(int from, int toIndex); // as by dragging

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void mousePressEvent(QMouseEvent* event) override; // where no control of a row took it
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void scrollContentsBy(int dx, int dy) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    struct Press {
        int index;
        QPoint position; // on the screen
    };
    struct Drop {
        int from, to;
    };

    void adjustNumberOfRows(int count);
    void layOutRows();
    int widthOfRows(QSize (QWidget::*hint)() const) const;
    void showDrop(const Drop& drop, const std::vector<int>& oldTops);
    void returnRows(); // to their places
    void rowsDidMove();

    int indexAt(QPoint globalPosition) const; // -1 beside the rows
    bool isDragable(int index) const;
    bool canDrop(int from, int toIndex) const;
    void startDrag(const Press& press);
    void cancelDrag();
    void report(const Drop& drop);
    void select(int index, Qt::KeyboardModifiers modifiers);

    int nextVisibleRow(int index, int step) const; // -1 when there is none
    void focusRow(int index);
    void setTabStop(int index);
    QScrollArea* scrollingArea(); // this list or the next one around it that scrolls

    KXSOutlineViewDelegate* m_delegate = nullptr;
    std::vector<OutlineRow*> m_rows;
    bool m_scrollEnabled = true;
    bool m_isScrolled = false;
    int m_tabStop = 0; // Tab leads to one row, the arrow keys to the others

    std::optional<Press> m_press;
    KXDelayedCall m_click; // while pending, the row that was clicked keeps its place in the view
    std::unique_ptr<RowDrag> m_drag;
    std::optional<Drop> m_drop; // until the delegate reconfigures
    KXDelayedCall m_unansweredDrop;
    KXAnimation m_scrolling;
    KXDelayedCall m_pointing;
};
