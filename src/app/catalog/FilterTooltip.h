#pragma once

#include "layers/filters.h"
#include "views/KXArrowCursorView.h"

class QLabel;

// Tells beside the catalog what a filter does, with a picture half of which went through it.
class FilterTooltip : public KXArrowCursorView {
public:
    explicit FilterTooltip(QWidget* window);

    // At the left of a row, within the height of the list.
    void showFilter(
        const FilterKind& filter, const QString& name, const QRect& row, const QRect& list);

private:
    QLabel *m_picture, *m_title, *m_description;
};
