#pragma once

#include "lists/CellGrid.h"

#include <QScrollArea>

#include <map>
#include <set>

class FocusRing;

class KXSCollectionViewDelegate {
public:
    virtual ~KXSCollectionViewDelegate() = default;
    virtual int numberOfCells() = 0;

    // Gives a cell filled for this index. The reusable cell stood there before or is free now; null
    // when there is none. The grid owns the cells, and deletes the reusable one if another is
    // returned.
    virtual QWidget* cellForItemAtIndex(int index, QWidget* reusable) = 0;

    virtual QSize sizeForCell() = 0;
    virtual QSize spacingBetweenCells() { return {0, 0}; } // the width also beside the outer cells
    virtual QMargins insets() { return {}; }
    virtual QSize contentSize() { return {}; } // rows wrap there; empty: at the width of the view

    virtual void didSelectItemAtIndex(int /*index*/) { } // also when it is selected already
    virtual void didScrollToItemAtIndex(int /*index*/) { } // after the keyboard led there
    virtual void didUpdateLayoutOfCell(QWidget* /*cell*/, int /*index*/) { }
    virtual bool keyDown(QKeyEvent*) { return false; } // before the grid; true = done
};

// Cells of one size side by side. Only those that show exist, so that thousands are no burden. The
// cells themselves show whether they are selected.
class KXSCollectionView : public QScrollArea {
public:
    explicit KXSCollectionView(QWidget* parent = nullptr);

    void setDelegate(KXSCollectionViewDelegate* delegate); // null takes the cells away
    void reloadData(); // nothing is selected then

    QList<int> selectedIndexes() const; // ascending
    void selectItemAtIndex(int index); // reports like a click
    void markItemAtIndex(int index); // as the only selected one, reports nothing; -1: none
    void setAllowsMultipleSelection(bool allows); // selecting adds; arrows don't select
    void moveLeft(); // selects the cell before
    void moveRight();

    QList<int> visibleIndexes() const; // ascending
    QWidget* cellAtIndex(int index) const; // null when it doesn't show
    QRect rectOfItem(int index) const; // in the content that scrolls
    void revealItem(int index);
    void scrollToPoint(QPoint point); // brings this point of the content to the corner

    void setCentersContent(bool centers); // when it is narrower than the view
    void setPassScrollWheelEvent(bool passes); // what lies around the grid scrolls instead

    QSize minimumSizeHint() const override; // a cell

protected:
    void mousePressEvent(QMouseEvent* event) override; // where no control of a cell took it
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    CellGrid measuredGrid() const;
    void layOutCells();
    void showCell(int index);
    void putAside(int index);
    void takeFocusFrom(const QWidget* cell);
    QWidget* filledCell(int index);
    QWidget* takeSpareCell(int index);
    int indexAt(QPoint globalPosition) const; // -1 beside the cells
    void moveTo(int index); // by the keyboard
    void clickCell(int index);
    void updateFocusRing();

    KXSCollectionViewDelegate* m_delegate = nullptr;
    CellGrid m_grid;
    std::map<int, QWidget*> m_cells; // those that show, by index
    std::map<int, QWidget*> m_spareCells; // hidden, by the index where they stood
    std::set<int> m_selectedIndexes;
    int m_currentIndex = -1; // where the keyboard focus is
    int m_pressedIndex = -1;
    bool m_allowsMultipleSelection = false;
    bool m_centersContent = false;
    bool m_passesScrollWheelEvent = false;
    FocusRing* m_focusRing;
};

using KXBatchCollectionView = KXSCollectionView;
