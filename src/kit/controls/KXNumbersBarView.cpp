#include "controls/KXNumbersBarView.h"

#include "animation/alpha.h"

#include <QKeyEvent>

static constexpr int kCellCount = 11;
static constexpr QSize kCellSize(19, 14);
static constexpr int kCellGap = 3, kRowHeight = 19;
static constexpr double kFadeSeconds = 0.25;

KXNumbersBarView::KXNumbersBarView(QWidget* parent)
    : QWidget(parent)
{
    for (int number = 0; number < kCellCount; ++number)
        addCell(number);
    m_cells.front()->setFocusPolicy(Qt::TabFocus); // arrows lead on from there
}

void KXNumbersBarView::addCell(int number)
{
    auto* cell = new KXNumbersBarCell(number, double(number) / (kCellCount - 1), this);
    cell->callback = [this] {
        if (const auto report = action)
            report();
    };
    connect(cell, &QAbstractButton::clicked, this, [this, cell] {
        setAlpha(cell, 1); // the cell may have been hidden or fading
        if (m_delegate)
            m_delegate->selectedCellCountDidChange(int(selectedCells().size()));
    });
    cell->installEventFilter(this);
    m_cells << cell;
}

QSize KXNumbersBarView::sizeHint() const
{
    return {kCellCount * (kCellSize.width() + kCellGap) - kCellGap, kRowHeight};
}

void KXNumbersBarView::resizeEvent(QResizeEvent*) { positionCells(); }

void KXNumbersBarView::positionCells()
{
    int x = int(std::floor((width() - sizeHint().width()) * 0.5));
    const int y = int(std::round((height() - kRowHeight) * 0.5));
    for (KXNumbersBarCell* cell : m_cells) {
        cell->setGeometry({{x, y}, kCellSize});
        x += kCellSize.width() + kCellGap;
    }
}

static auto cellsWhere(const KXNumbersBarView::Cells& cells, auto condition)
{
    KXNumbersBarView::Cells found;
    std::ranges::copy_if(cells, std::back_inserter(found), condition);
    return found;
}

KXNumbersBarView::Cells KXNumbersBarView::activeCells() const
{
    return cellsWhere(m_cells, [](auto* cell) { return cell->isChecked() || cell->underMouse(); });
}

KXNumbersBarView::Cells KXNumbersBarView::selectedCells() const
{
    return cellsWhere(m_cells, [](auto* cell) { return cell->isChecked(); });
}

KXNumbersBarView::Cells KXNumbersBarView::unselectedCells() const
{
    return cellsWhere(m_cells, [](auto* cell) { return !cell->isChecked(); });
}

QList<int> KXNumbersBarView::activeNumbers() const
{
    QList<int> numbers;
    for (const KXNumbersBarCell* cell : activeCells())
        numbers << cell->number;
    return numbers;
}

void KXNumbersBarView::fadeUnselectedCells(double alpha)
{
    for (KXNumbersBarCell* cell : unselectedCells())
        fadeTo(cell, alpha, kFadeSeconds);
}

void KXNumbersBarView::showUnactiveNumbersBarCells()
{
    m_showsUnactiveCells = true;
    fadeUnselectedCells(1);
}

void KXNumbersBarView::hideUnactiveNumbersBarCells()
{
    m_showsUnactiveCells = false;
    fadeUnselectedCells(0);
}

void KXNumbersBarView::resetCells()
{
    for (KXNumbersBarCell* cell : selectedCells()) {
        cell->setChecked(false);
        fadeTo(cell, 0, kFadeSeconds);
    }
}

void KXNumbersBarView::keyPressEvent(QKeyEvent* event)
{
    const auto focused = std::ranges::find_if(m_cells, &QWidget::hasFocus);
    const int index = int(focused - m_cells.begin());
    const QHash<int, int> goals{{Qt::Key_Left, index - 1}, {Qt::Key_Right, index + 1},
        {Qt::Key_Home, 0}, {Qt::Key_End, kCellCount - 1}};
    if (!goals.contains(event->key()) || focused == m_cells.end()) {
        QWidget::keyPressEvent(event);
        return;
    }
    if (KXNumbersBarCell* next = m_cells.value(goals[event->key()])) {
        (*focused)->setFocusPolicy(Qt::NoFocus);
        next->setFocusPolicy(Qt::TabFocus);
        next->setFocus(Qt::TabFocusReason);
    }
}

bool KXNumbersBarView::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::FocusIn)
        fadeUnselectedCells(1);
    else if (event->type() == QEvent::FocusOut)
        fadeUnselectedCells(m_showsUnactiveCells ? 1 : 0);
    return QWidget::eventFilter(watched, event);
}
