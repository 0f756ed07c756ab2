#include "lists/KXSCollectionView.h"

#include "lists/FocusRing.h"
#include "lists/ListContent.h"

#include <QAccessible>
#include <QApplication>
#include <QKeyEvent>
#include <QScrollBar>

KXSCollectionView::KXSCollectionView(QWidget* parent)
    : QScrollArea(parent)
{
    auto* content = new ListContent;
    const auto indexOf = [this](const QWidget* cell) {
        const auto found
            = std::ranges::find(m_cells, cell, &std::pair<const int, QWidget*>::second);
        return found == m_cells.end() ? -1 : found->first;
    };
    content->isSelected = [this, indexOf](const QWidget* cell) {
        return m_selectedIndexes.contains(indexOf(cell));
    };
    content->select = [this, indexOf](const QWidget* cell) { clickCell(indexOf(cell)); };
    m_focusRing = new FocusRing(content, this);
    setWidget(content);
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::TabFocus);
}

QSize KXSCollectionView::minimumSizeHint() const { return m_grid.cell; }

void KXSCollectionView::setDelegate(KXSCollectionViewDelegate* delegate)
{
    m_delegate = delegate;
    if (!delegate)
        reloadData();
}

void KXSCollectionView::reloadData()
{
    m_selectedIndexes.clear();
    m_currentIndex = m_pressedIndex = -1;
    while (!m_cells.empty())
        putAside(m_cells.begin()->first);
    layOutCells();
}

CellGrid KXSCollectionView::measuredGrid() const
{
    if (!m_delegate)
        return {};
    const int viewWidth = viewport()->width(), contentWidth = m_delegate->contentSize().width();
    CellGrid grid{.count = m_delegate->numberOfCells(),
        .cell = m_delegate->sizeForCell(),
        .spacing = m_delegate->spacingBetweenCells(),
        .insets = m_delegate->insets(),
        .width = contentWidth > 0 ? contentWidth : viewWidth};
    if (m_centersContent)
        grid.shift = std::max(0, (viewWidth - grid.size().width()) / 2);
    return grid;
}

void KXSCollectionView::layOutCells()
{
    m_grid = measuredGrid();
    widget()->resize(m_grid.size() + QSize(m_grid.shift, 0));
    if (!isVisible())
        return;
    const QRect shown(-widget()->pos(), viewport()->size());
    const QList<int> indexes = m_grid.indexesIn(shown);

    for (auto next = m_cells.begin(); next != m_cells.end();) {
        const int index = next++->first;
        if (!indexes.contains(index))
            putAside(index);
    }
    QWidget* last = widget();
    for (const int index : indexes) {
        showCell(index);
        last = placeInTabOrder(last, m_cells[index]);
    }
    for (const auto& [index, cell] : m_spareCells) {
        takeFocusFrom(cell);
        cell->hide();
    }
    updateFocusRing();
}

void KXSCollectionView::putAside(int index)
{
    delete std::exchange(m_spareCells[index], m_cells[index]);
    m_cells.erase(index);
}

// Called before a cell hides or shows something else. Otherwise the next control would get the
// focus, and the grid would scroll there.
void KXSCollectionView::takeFocusFrom(const QWidget* cell)
{
    if (cell->isAncestorOf(QApplication::focusWidget()))
        setFocus();
}

void KXSCollectionView::showCell(int index)
{
    QWidget* cell = cellAtIndex(index);
    const bool isNew = !cell;
    if (isNew)
        m_cells[index] = cell = filledCell(index);
    const QRect place = m_grid.rectOfItem(index);
    if (!isNew && cell->geometry() == place)
        return;
    cell->setGeometry(place);
    cell->show();
    m_delegate->didUpdateLayoutOfCell(cell, index);
}

QWidget* KXSCollectionView::filledCell(int index)
{
    QWidget* reusable = takeSpareCell(index);
    QWidget* cell = m_delegate->cellForItemAtIndex(index, reusable);
    if (reusable && reusable != cell)
        reusable->deleteLater();
    if (cell->parentWidget() != widget())
        static_cast<ListContent*>(widget())->adopt(cell);
    return cell;
}

QWidget* KXSCollectionView::takeSpareCell(int index)
{
    auto spare = m_spareCells.find(index);
    if (spare == m_spareCells.end())
        spare = m_spareCells.begin();
    if (spare == m_spareCells.end())
        return nullptr;
    QWidget* cell = spare->second;
    if (spare->first != index)
        takeFocusFrom(cell);
    m_spareCells.erase(spare);
    return cell;
}

QList<int> KXSCollectionView::selectedIndexes() const
{
    return {m_selectedIndexes.begin(), m_selectedIndexes.end()};
}

void KXSCollectionView::selectItemAtIndex(int index)
{
    if (index < 0 || index >= m_grid.count)
        return;
    if (!m_allowsMultipleSelection)
        m_selectedIndexes.clear();
    m_selectedIndexes.insert(index);
    m_currentIndex = index;
    updateFocusRing();
    m_delegate->didSelectItemAtIndex(index);
}

void KXSCollectionView::markItemAtIndex(int index)
{
    m_selectedIndexes.clear();
    if (index >= 0)
        m_selectedIndexes.insert(index);
    m_currentIndex = index;
    updateFocusRing();
}

void KXSCollectionView::setAllowsMultipleSelection(bool allows)
{
    m_allowsMultipleSelection = allows;
}

void KXSCollectionView::moveLeft() { moveTo(m_currentIndex - 1); }

void KXSCollectionView::moveRight() { moveTo(m_currentIndex + 1); }

void KXSCollectionView::revealItem(int index)
{
    const QRect place = m_grid.rectOfItem(index);
    const QSize gap = m_grid.spacing;
    ensureVisible(place.right() + 1, place.bottom() + 1, gap.width(), gap.height());
    ensureVisible(place.left(), place.top(), gap.width(), gap.height());
}

void KXSCollectionView::moveTo(int index)
{
    if (index < 0 || index >= m_grid.count)
        return;
    m_currentIndex = index;
    revealItem(index);
    if (m_allowsMultipleSelection) // only the ring tells then where the arrows lead
        window()->setAttribute(Qt::WA_KeyboardFocusChange);
    updateFocusRing();

    const QPointer<QWidget> guard(this);
    m_delegate->didScrollToItemAtIndex(index);
    if (guard && !m_allowsMultipleSelection)
        selectItemAtIndex(index);
}

QList<int> KXSCollectionView::visibleIndexes() const
{
    QList<int> indexes;
    for (const auto& [index, cell] : m_cells)
        indexes.append(index);
    return indexes;
}

QWidget* KXSCollectionView::cellAtIndex(int index) const
{
    const auto cell = m_cells.find(index);
    return cell == m_cells.end() ? nullptr : cell->second;
}

QRect KXSCollectionView::rectOfItem(int index) const
{
    return index >= 0 && index < m_grid.count ? m_grid.rectOfItem(index) : QRect();
}

void KXSCollectionView::scrollToPoint(QPoint point)
{
    horizontalScrollBar()->setValue(point.x());
    verticalScrollBar()->setValue(point.y());
}

void KXSCollectionView::setCentersContent(bool centers)
{
    m_centersContent = centers;
    layOutCells();
}

void KXSCollectionView::setPassScrollWheelEvent(bool passes) { m_passesScrollWheelEvent = passes; }

int KXSCollectionView::indexAt(QPoint globalPosition) const
{
    return m_grid.indexAt(widget()->mapFromGlobal(globalPosition));
}

void KXSCollectionView::mousePressEvent(QMouseEvent* event)
{
    const int index = indexAt(event->globalPosition().toPoint());
    event->setAccepted(event->button() == Qt::LeftButton && index >= 0);
    m_pressedIndex = event->isAccepted() ? index : -1;
}

void KXSCollectionView::mouseReleaseEvent(QMouseEvent* event)
{
    const int pressedIndex = std::exchange(m_pressedIndex, -1);
    if (pressedIndex >= 0 && indexAt(event->globalPosition().toPoint()) == pressedIndex)
        selectItemAtIndex(pressedIndex);
}

void KXSCollectionView::keyPressEvent(QKeyEvent* event)
{
    const QPointer<QWidget> guard(this);
    if (m_delegate && m_delegate->keyDown(event))
        return event->accept();
    if (!guard || !hasFocus()) // a control in a cell has the focus
        return event->ignore();
    switch (event->key()) {
    case Qt::Key_Left:
        return moveLeft();
    case Qt::Key_Right:
        return moveRight();
    case Qt::Key_Up:
        return moveTo(m_currentIndex - m_grid.columns());
    case Qt::Key_Down:
        return moveTo(m_currentIndex + m_grid.columns());
    case Qt::Key_Space:
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return clickCell(m_currentIndex);
    default:
        QScrollArea::keyPressEvent(event);
    }
}

// Some cells take clicks themselves, for all others the grid gets them.
void KXSCollectionView::clickCell(int index)
{
    if (index < 0)
        return;
    revealItem(index);
    const QPointer<QWidget> cell = cellAtIndex(index);
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        if (!cell)
            return;
        const QPointF center = QRectF(cell->rect()).center();
        QMouseEvent event(type, center, cell->mapToGlobal(center), Qt::LeftButton,
            type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
        QCoreApplication::sendEvent(cell, &event);
    }
}

void KXSCollectionView::focusInEvent(QFocusEvent*) { updateFocusRing(); }

void KXSCollectionView::focusOutEvent(QFocusEvent*) { updateFocusRing(); }

void KXSCollectionView::updateFocusRing()
{
    if (hasFocus() && m_currentIndex < 0 && !m_cells.empty())
        m_currentIndex = m_cells.begin()->first;
    QWidget* cell = hasFocus() ? cellAtIndex(m_currentIndex) : nullptr;
    const QMargins gap(3, 3, 3, 3); // to the frame that a cell may have itself
    m_focusRing->showAround(cell ? cell->geometry().marginsAdded(gap) & widget()->rect() : QRect());
    if (cell) {
        QAccessibleEvent event(cell, QAccessible::Focus);
        QAccessible::updateAccessibility(&event);
    }
}

void KXSCollectionView::wheelEvent(QWheelEvent* event)
{
    if (m_passesScrollWheelEvent)
        return event->ignore();
    const bool isStrip
        = verticalScrollBar()->maximum() == 0 && horizontalScrollBar()->maximum() > 0;
    if (isStrip) // most mice have one wheel only
        QCoreApplication::sendEvent(horizontalScrollBar(), event);
    else
        QScrollArea::wheelEvent(event);
}

void KXSCollectionView::resizeEvent(QResizeEvent* event)
{
    QScrollArea::resizeEvent(event);
    layOutCells();
}

void KXSCollectionView::showEvent(QShowEvent* event)
{
    QScrollArea::showEvent(event);
    layOutCells();
}

void KXSCollectionView::scrollContentsBy(int dx, int dy)
{
    QScrollArea::scrollContentsBy(dx, dy);
    layOutCells();
}
