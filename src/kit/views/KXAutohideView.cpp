#include "views/KXAutohideView.h"

#include "animation/alpha.h"

static constexpr double kPointsToFade = 3, kSeconds = 0.25;

double KXAutohideView::widthToHide() const
{
    return std::min<double>(m_widthToHide, sizeHint().width());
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

void KXAutohideView::checkVisibility()
{
    const double missing = widthToHide() - width();
    if (missing > 0)
        fadeTo(this, std::max(0.0, 1 - missing / kPointsToFade), kSeconds);
    else
        setAlpha(this, 1);
}
