#pragma once

#include "controls/KXNumbersBarCell.h"

class KXNumbersBarViewDelegate {
public:
    virtual ~KXNumbersBarViewDelegate() = default;
    virtual void selectedCellCountDidChange(int count) = 0; // by the user
};

// Eleven tones from black to white to choose from, numbered 0 to 10. Those not selected can be
// hidden; they show while the keyboard is in the bar.
class KXNumbersBarView : public QWidget {
public:
    explicit KXNumbersBarView(QWidget* parent = nullptr);

    // Must outlive the bar.
    void setDelegate(KXNumbersBarViewDelegate* delegate) { m_delegate = delegate; }
    std::function<void()> action; // when the mouse enters or leaves a cell that is not selected

    void showUnactiveNumbersBarCells();
    void hideUnactiveNumbersBarCells();
    void resetCells(); // none selected, all hidden; tells nobody

    using Cells = QList<KXNumbersBarCell*>; // from black to white
    Cells cells() const { return m_cells; }
    Cells activeCells() const; // selected or under the mouse
    Cells selectedCells() const;
    Cells unselectedCells() const;
    QList<int> activeNumbers() const;

    QSize sizeHint() const override;

protected:
    virtual void positionCells();
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void addCell(int number);
    void fadeUnselectedCells(double alpha);

    Cells m_cells;
    KXNumbersBarViewDelegate* m_delegate = nullptr;
    bool m_showsUnactiveCells = true;
};
