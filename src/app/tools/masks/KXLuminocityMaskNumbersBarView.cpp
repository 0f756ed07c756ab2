#include "tools/masks/KXLuminocityMaskNumbersBarView.h"

#include "tools/masks/KXLuminocityMaskCell.h"

#include <QHBoxLayout>

KXLuminocityMaskNumbersBarView::KXLuminocityMaskNumbersBarView()
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(2);
    for (int number = 0; number <= KXLuminocityMaskCell::lastNumber; ++number) {
        m_cells << new KXLuminocityMaskCell(number);
        row->addWidget(m_cells.last());
    }
}

QList<int> KXLuminocityMaskNumbersBarView::enabledNumbers() const
{
    QList<int> numbers;
    for (const KXLuminocityMaskCell* cell : m_cells) {
        if (cell->isChecked())
            numbers << cell->number();
    }
    return numbers;
}

void KXLuminocityMaskNumbersBarView::setEnabledNumbers(const QList<int>& numbers)
{
    for (KXLuminocityMaskCell* cell : m_cells)
        cell->setChecked(numbers.contains(cell->number()));
}

void KXLuminocityMaskNumbersBarView::selectAll()
{
    for (KXLuminocityMaskCell* cell : m_cells)
        cell->setChecked(true);
}
