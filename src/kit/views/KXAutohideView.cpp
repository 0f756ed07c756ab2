/*
 * Ties the opacity of a group of controls to the width it gets. Each resize and each new threshold
 * ends in checkVisibility, which shows the group at once when there is enough room and otherwise
 * fades it.
 */
#include "views/KXAutohideView.h"

#include "animation/alpha.h"

#include <QHBoxLayout>

static constexpr double kPointsToFade = 3, kSeconds = 0.25;

double KXAutohideView::widthToHide() const
{
    // The base class is asked because this class's own hint reports a width of 0. The cap lets
    // QWIDGETSIZE_MAX stand for "all that the layout needs".
    return std::min<double>(m_widthToHide, QWidget::minimumSizeHint().width());
}

void KXAutohideView::setWidthToHide(double width)
{
    m_widthToHide = width;
    checkVisibility();
}

QSize KXAutohideView::minimumSizeHint() const { return {0, QWidget::minimumSizeHint().height()}; }

void KXAutohideView::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    checkVisibility();
}

// Disabled only when it has gone, as a bar that is just being laid out may be narrow for a moment.
void KXAutohideView::checkVisibility()
{
    const double missing = widthToHide() - width();
    if (missing <= 0) {
        setEnabled(true);
        return setAlpha(this, 1);
    }
    // With 1 point missing alpha is 2/3; from 3 points on it is 0.
    const double alpha = std::max(0.0, 1 - missing / kPointsToFade);
    fadeTo(this, alpha, kSeconds, [this, alpha](bool finished) {
        if (finished)
            setEnabled(alpha > 0);
    });
}

QHBoxLayout* addAutohideGroup(QHBoxLayout* row, int stretch)
{
    auto* view = new KXAutohideView;
    view->setWidthToHide(QWIDGETSIZE_MAX); // what it needs
    auto* group = new QHBoxLayout(view);
    group->setContentsMargins({});
    group->setSpacing(row->spacing());
    row->addWidget(view, stretch);
    return group;
}
