/*
 * Shows the controllers of a delegate as rows below each other, and turns mouse, keys and screen
 * reader actions into selections and drops. reconfigureItems() is the centre: it fits the number
 * of rows to the delegate, refreshes and lays them out, and animates a drop that waits in m_drop.
 * A drag goes from a press through RowDrag to report(), which tells the delegate. The rows keep
 * their order in m_rows throughout, so the delegate has to move its contents and reconfigure.
 */
#include "lists/KXSOutlineView.h"

#include "keys/KXKeyRouter.h"
#include "lists/ListContent.h"
#include "lists/OutlineRow.h"
#include "lists/RowDrag.h"
#include "notifications/KXNotification.h"
#include "views/subviews.h"

#include <QApplication>
#include <QMouseEvent>
#include <QScrollBar>
#include <QWindow>

static const double secondsToAnswerDrop = 0.4;
static const double secondsToScroll = 0.25;
static const double secondsOfClick = 0.35; // as long as it lets rows open and close

KXSOutlineView::KXSOutlineView(QWidget* parent)
    : QScrollArea(parent)
{
    auto* content = new ListContent;
    content->isSelected = [](const QWidget* row) {
        const QWidget* view = static_cast<const OutlineRow*>(row)->itemView();
        return view && view->property("selected").toBool();
    };
    content->select = [this](const QWidget* row) {
        select(int(std::ranges::find(m_rows, row) - m_rows.begin()), Qt::NoModifier);
    };
    setWidget(content);
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus); // the rows take the focus
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

KXSOutlineView::~KXSOutlineView() = default;

void KXSOutlineView::setDelegate(KXSOutlineViewDelegate* delegate)
{
    // The rows of an earlier delegate stay until reloadData(). Without a delegate they go at once,
    // since other methods call it for an existing row without checking for null.
    m_delegate = delegate;
    if (!delegate)
        reloadData();
}

void KXSOutlineView::reloadData()
{
    m_drag.reset();
    m_drop.reset();
    m_press.reset();
    adjustNumberOfRows(0);
    reconfigureItems();
}

void KXSOutlineView::reconfigureItems()
{
    // Ends a drag before its rows may be deleted. A drop just reported survives this, because
    // mouseReleaseEvent() gives up the drag before it calls report().
    cancelDrag();
    std::vector<int> oldTops;
    // y() includes the shift, so these are the tops as seen now, perhaps in the middle of a glide,
    // and not the places.
    for (const OutlineRow* row : m_rows)
        oldTops.push_back(row->y());

    adjustNumberOfRows(m_delegate ? m_delegate->numberOfPreloadChilds() : 0);
    for (int index = 0; index < int(m_rows.size()); ++index) {
        OutlineRow* row = m_rows[index];
        m_delegate->reconfigureItem(row->item(), index);
        row->bottomOffset = m_delegate->bottomOffsetForItem(row->item());
        row->setVisible(!m_delegate->isViewHiddenForItem(row->item()));
    }
    // Needs the visibility set above. The tab stop comes next because its row may have been
    // hidden, and the drop last because it measures from the new places.
    layOutRows();
    setTabStop(m_tabStop);
    if (const auto drop = std::exchange(m_drop, std::nullopt))
        showDrop(*drop, oldTops);
}

void KXSOutlineView::adjustNumberOfRows(int count)
{
    while (int(m_rows.size()) > count) {
        delete m_rows.back();
        m_rows.pop_back();
    }
    if (int(m_rows.size()) == count)
        return;
    while (int(m_rows.size()) < count)
        m_rows.push_back(new OutlineRow(m_delegate->child(int(m_rows.size())), widget()));
    QWidget* last = widget();
    for (OutlineRow* row : m_rows)
        last = placeInTabOrder(last, row);
}

void KXSOutlineView::layOutRows()
{
    // For secondsOfClick after a click, the tab stop is the clicked row. With the bar at 100 and
    // that row at 300, scrolled is -200. If rows above close and the row comes to 220, the bar
    // goes to 20 and the row stays where it was in the view.
    const OutlineRow* clicked
        = m_click.isPending() && m_tabStop < int(m_rows.size()) ? m_rows[m_tabStop] : nullptr;
    const int scrolled = verticalScrollBar()->value() - (clicked ? clicked->place().top() : 0);
    const int width = viewport()->width();
    int top = 0, bottom = 0;
    for (OutlineRow* row : m_rows) {
        // Rows of 40 and 30 with an offset of 8 between them stand at 0 and 48 and make the
        // content 78 high. A hidden row adds neither height nor offset, and the offset after the
        // last row isn't counted.
        row->setPlace({0, top, width, row->isHidden() ? 0 : row->heightAt(width)});
        if (!row->isHidden()) {
            bottom = row->place().bottom() + 1;
            top = bottom + row->bottomOffset;
        }
    }
    // Has to come before setValue() below, because the range of the scroll bar follows the height
    // of the content.
    if (widget()->size() != QSize(width, bottom)) {
        widget()->resize(width, bottom);
        updateGeometry();
    }
    if (clicked) // rows above it may close
        verticalScrollBar()->setValue(scrolled + clicked->place().top());
    rowsDidMove();
}

// Once they rest, the row that has come under the resting pointer learns of it, and so does the one
// that has left.
void KXSOutlineView::rowsDidMove()
{
    m_pointing.start(secondsToScroll, [this] {
        const QPoint pointer = QCursor::pos();
        const QWidget* pointed = QApplication::widgetAt(pointer);
        if (!pointed || !isAncestorOf(pointed) || QApplication::mouseButtons())
            return;
        // Goes to the native window and not to the widget found, so that Qt itself works out which
        // widget is entered and which is left.
        QMouseEvent move(QEvent::MouseMove, window()->mapFromGlobal(pointer), pointer, Qt::NoButton,
            Qt::NoButton, QApplication::keyboardModifiers());
        QApplication::sendEvent(window()->windowHandle(), &move);
    });
}

// A drop moves the contents on by one row. So each row starts where its content stood before.
void KXSOutlineView::showDrop(const Drop& drop, const std::vector<int>& oldTops)
{
    m_unansweredDrop.cancel();
    for (int index = 0; index < int(std::min(m_rows.size(), oldTops.size())); ++index) {
        // For a drop from 1 to 3, row 3 starts at the old top of row 1, and rows 1 and 2 start at
        // those of 2 and 3.
        const int source = index == drop.to         ? drop.from
            : drop.from <= index && index < drop.to ? index + 1
            : drop.to < index && index <= drop.from ? index - 1
                                                    : index;
        OutlineRow* row = m_rows[index];
        // The row that was dragged is still lifted, but its content now belongs to row drop.to,
        // which is lifted in its stead.
        row->sink();
        row->setShift(oldTops[source] - row->place().top());
        if (index == drop.to)
            row->lift();
        row->glideTo(0);
    }
}

void KXSOutlineView::returnRows()
{
    // Forgets the drop too, or a later reconfigure would animate one that was taken back.
    m_drop.reset();
    for (OutlineRow* row : m_rows)
        row->glideTo(0);
}

void KXSOutlineView::setScrollEnabled(bool enabled)
{
    m_scrollEnabled = enabled;
    setVerticalScrollBarPolicy(enabled ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    setSizePolicy(QSizePolicy::Expanding, enabled ? QSizePolicy::Expanding : QSizePolicy::Fixed);
    updateGeometry();
}

QList<KXBundleViewController*> KXSOutlineView::items() const
{
    QList<KXBundleViewController*> items;
    for (const OutlineRow* row : m_rows)
        items.append(row->item());
    return items;
}

QRect KXSOutlineView::rectOfItem(const KXBundleViewController* item) const
{
    const auto row = std::ranges::find(m_rows, item, &OutlineRow::item);
    return row == m_rows.end() || (*row)->isHidden() ? QRect() : (*row)->place();
}

QScrollArea* KXSOutlineView::scrollingArea()
{
    if (m_scrollEnabled)
        return this;
    for (QWidget* view = parentWidget(); view; view = view->parentWidget()) {
        if (auto* area = qobject_cast<QScrollArea*>(view))
            return area;
    }
    return this;
}

void KXSOutlineView::scrollRectToVisible(QRect rect)
{
    if (rect.isNull()) // the row was hidden meanwhile
        return;
    QScrollArea* area = scrollingArea();
    rect.moveTopLeft(widget()->mapTo(area->widget(), rect.topLeft()));
    const QPointer<QScrollBar> bar = area->verticalScrollBar();
    const int start = bar->value(), height = area->viewport()->height();
    // With the bar at 100 and a view 200 high, a row from 350 to 400 gives 200. One from 350 to
    // 650 doesn't fit: lowest is 450, but its top limits the goal to 350.
    const int lowest = std::max(start, rect.bottom() + 1 - height);
    const int goal = std::min(lowest, rect.top()); // the top matters more than the end
    if (goal == start)
        return;
    m_scrolling.start(secondsToScroll, [bar, start, goal](double progress) {
        if (bar)
            bar->setValue(start + int(std::lround(progress * (goal - start))));
    });
}

void KXSOutlineView::scrollToBottom()
{
    m_scrolling.stop();
    layOutRows();
    ::scrollToBottom(this);
}

QSize KXSOutlineView::sizeHint() const
{
    return {widthOfRows(&QWidget::sizeHint), widget()->height()};
}

QSize KXSOutlineView::minimumSizeHint() const
{
    return {widthOfRows(&QWidget::minimumSizeHint), m_scrollEnabled ? 0 : widget()->height()};
}

int KXSOutlineView::widthOfRows(QSize (QWidget::*hint)() const) const
{
    int width = 0;
    for (const OutlineRow* row : m_rows)
        width = std::max(width, (row->*hint)().width());
    return width + (m_scrollEnabled ? verticalScrollBar()->sizeHint().width() : 0);
}

int KXSOutlineView::indexAt(QPoint globalPosition) const
{
    const QPoint point = widget()->mapFromGlobal(globalPosition);
    // Asks for the places and not for where the rows stand, so a gliding row is hit where it
    // belongs. Rows overlap when an offset is negative.
    for (int index = int(m_rows.size()) - 1; index >= 0; --index) { // the lower row lies above
        if (!m_rows[index]->isHidden() && m_rows[index]->place().contains(point))
            return index;
    }
    return -1;
}

void KXSOutlineView::mousePressEvent(QMouseEvent* event)
{
    const QPoint position = event->globalPosition().toPoint();
    const int index = indexAt(position);
    cancelDrag(); // an earlier drag may have lost its release
    event->setAccepted(event->button() == Qt::LeftButton && index >= 0);
    if (event->isAccepted())
        m_press = {index, position};
}

void KXSOutlineView::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint position = event->globalPosition().toPoint();
    if (m_drag)
        return m_drag->follow(position);
    const bool isFar = m_press
        && std::abs(position.y() - m_press->position.y()) >= QApplication::startDragDistance();
    if (isFar && m_press->index < int(m_rows.size()) && isDragable(m_press->index)) {
        startDrag(*m_press);
        m_drag->follow(position);
    }
}

void KXSOutlineView::startDrag(const Press& press)
{
    // Takes back a drop that still waits for its answer. RowDrag gets the point of the press and
    // not the present one, so the row stays gripped at the spot where it was pressed.
    returnRows();
    m_drag = std::make_unique<RowDrag>(
        m_rows, press.index, [this](int index) { return isDragable(index); }, scrollingArea(),
        press.position);
    m_drag->escapeKeyPressed = [this] { cancelDrag(); };
}

void KXSOutlineView::cancelDrag()
{
    if (!m_drag)
        return;
    // With the button still down, the next move could otherwise start another drag, and the
    // release could count as a click.
    m_press.reset();
    m_drag.reset();
    returnRows();
}

void KXSOutlineView::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    const auto press = std::exchange(m_press, std::nullopt);
    if (m_drag) {
        // Read while the drag exists. It has to be gone before the report, because the delegate
        // may reconfigure at once, and cancelDrag() would then throw away m_drop.
        const Drop drop{m_drag->from(), m_drag->target()};
        m_drag->letGo();
        m_drag.reset();
        report(drop);
    } else if (press && indexAt(event->globalPosition().toPoint()) == press->index) {
        // Both come before the call, as layOutRows() relies on them when the delegate opens or
        // closes rows in response.
        setTabStop(press->index);
        m_click.start(secondsOfClick, [] {});
        m_delegate->didSelectItemAtIndex(press->index, event);
    }
}

bool KXSOutlineView::isDragable(int index) const
{
    return index >= 0 && index < int(m_rows.size()) && !m_rows[index]->isHidden()
        && m_delegate->isItemDragable(m_rows[index]->item());
}

bool KXSOutlineView::canDrop(int from, int toIndex) const
{
    return isDragable(from) && isDragable(toIndex);
}

void KXSOutlineView::dropItem(int from, int toIndex)
{
    if (canDrop(from, toIndex))
        report({from, toIndex});
}

void KXSOutlineView::report(const Drop& drop)
{
    if (drop.from == drop.to)
        return returnRows();
    // Set before the call because the delegate may reconfigure within it, which takes m_drop and
    // cancels the timer.
    m_drop = drop;
    m_unansweredDrop.start(secondsToAnswerDrop, [this] { returnRows(); });
    m_delegate->didDropItemFromIndex(drop.from, drop.to);
}

int KXSOutlineView::nextVisibleRow(int index, int step) const
{
    for (index += step; index >= 0 && index < int(m_rows.size()); index += step) {
        if (!m_rows[index]->isHidden())
            return index;
    }
    return -1;
}

void KXSOutlineView::setTabStop(int index)
{
    // The index may be past the end after rows were removed; then the first visible row takes
    // over. If there is none, no row accepts the focus and m_tabStop becomes 0, even in an empty
    // list.
    if (index >= int(m_rows.size()) || m_rows[index]->isHidden())
        index = nextVisibleRow(-1, 1);
    for (int other = 0; other < int(m_rows.size()); ++other)
        m_rows[other]->setFocusPolicy(other == index ? Qt::TabFocus : Qt::NoFocus);
    m_tabStop = std::max(0, index);
}

void KXSOutlineView::focusRow(int index)
{
    setTabStop(index);
    m_rows[index]->setFocus();
    scrollRectToVisible(m_rows[index]->place());
}

// Asked also when the control that has the focus is hidden or disabled, as by closing its row. Then
// the next one may be far away: the focus goes to the row, and the list doesn't move.
bool KXSOutlineView::focusNextPrevChild(bool next)
{
    if (hasUsableFocus(*window()))
        return QScrollArea::focusNextPrevChild(next);
    QWidget* focus = window()->focusWidget();
    const auto row = std::ranges::find_if(
        m_rows, [focus](const OutlineRow* other) { return other->isAncestorOf(focus); });
    // If no row holds the focus widget, this is the number of rows, and setTabStop() falls back to
    // the first visible one.
    setTabStop(int(row - m_rows.begin()));
    if (m_rows.empty() || m_rows[m_tabStop]->isHidden())
        focus->clearFocus();
    else
        m_rows[m_tabStop]->setFocus();
    return true;
}

void KXSOutlineView::select(int index, Qt::KeyboardModifiers modifiers)
{
    const QPointF center = QRectF(m_rows[index]->rect()).center();
    const QMouseEvent click(QEvent::MouseButtonRelease, center, m_rows[index]->mapToGlobal(center),
        Qt::LeftButton, Qt::NoButton, modifiers);
    m_delegate->didSelectItemAtIndex(index, &click);
}

void KXSOutlineView::keyPressEvent(QKeyEvent* event)
{
    const auto row = std::ranges::find_if(m_rows, &QWidget::hasFocus);
    if (row == m_rows.end()) // a control in a row has the focus
        return QScrollArea::keyPressEvent(event);

    const int index = int(row - m_rows.begin());
    const int key = event->key();
    if (key == Qt::Key_Up || key == Qt::Key_Down) {
        const int next = nextVisibleRow(index, key == Qt::Key_Up ? -1 : 1);
        if (next < 0)
            return;
        const bool moves = event->modifiers() & Qt::AltModifier;
        if (moves && !canDrop(index, next))
            return;
        // The focus moves before the report, so that it is on the row that will show the moved
        // content.
        focusRow(next);
        if (moves)
            report({index, next});
    } else if (key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter) {
        select(index, event->modifiers());
    } else {
        QScrollArea::keyPressEvent(event);
    }
}

void KXSOutlineView::wheelEvent(QWheelEvent* event)
{
    if (!m_scrollEnabled)
        return event->ignore();
    // A running animation would go on setting the bar against the wheel.
    m_scrolling.stop();
    QScrollArea::wheelEvent(event);
    if (m_drag)
        m_drag->follow(event->globalPosition().toPoint());
}

void KXSOutlineView::resizeEvent(QResizeEvent* event)
{
    QScrollArea::resizeEvent(event);
    layOutRows();
}

void KXSOutlineView::hideEvent(QHideEvent* event)
{
    QScrollArea::hideEvent(event);
    cancelDrag();
}

void KXSOutlineView::scrollContentsBy(int dx, int dy)
{
    QScrollArea::scrollContentsBy(dx, dy);
    rowsDidMove();
    // Observers hear of leaving or reaching the top, not of each step: going from 0 to 5 is told,
    // going on to 9 isn't.
    const bool isScrolled = verticalScrollBar()->value() > 0;
    if (isScrolled == m_isScrolled)
        return;
    m_isScrolled = isScrolled;
    postNotificationName(kKXSOutlineViewDidChangeStateScrollNotification, this, isScrolled);
}

bool KXSOutlineView::eventFilter(QObject* object, QEvent* event)
{
    // QScrollArea makes itself an event filter of its widget in setWidget(), so requests sent to
    // the content pass through here.
    if (object == widget() && event->type() == QEvent::LayoutRequest)
        layOutRows(); // a row wants another height
    return QScrollArea::eventFilter(object, event);
}
