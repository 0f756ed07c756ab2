#pragma once

#include "time/KXDelayedCall.h"

#include <QScrollArea>

#include <map>

class RowListDelegate {
public:
    virtual ~RowListDelegate() = default;
    virtual int numberOfRows() = 0;
    virtual int heightOfRow(int row, int width) = 0;
    virtual QWidget* viewForRow(int row) = 0; // the list owns it
};

// Views of different heights below each other. Only those that show exist, so that thousands are no
// burden. It scrolls while something is dragged near its edges.
class RowList : public QScrollArea {
public:
    explicit RowList(QWidget* parent = nullptr);

    void setDelegate(RowListDelegate* delegate);
    void reloadData(); // makes the views anew and stays at its place
    QList<QWidget*> visibleRows() const; // from above

protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    bool eventFilter(QObject* row, QEvent* event) override;

private:
    void measureRows();
    void layOutRows();
    void scrollNearEdge();

    RowListDelegate* m_delegate = nullptr;
    std::vector<int> m_tops{0}; // and the end of the last row
    std::map<int, QWidget*> m_rows; // those that show
    KXDelayedCall m_nextScrolling;
};
