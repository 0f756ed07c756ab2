#include "controllers/KXContainer.h"

#include "views/subviews.h"

#include <QEvent>
#include <QLayout>

void KXContainer::addContentWithFitToSize(QWidget* view)
{
    if (view)
        embedInContainer(view, this);
}

void KXContainer::updateContentWithFitToSize(QWidget* view)
{
    if (!view || view->parentWidget() == this)
        return;
    removeContent();
    addContentWithFitToSize(view);
}

void KXContainer::addContentWithAlignCenter(QWidget* view, double xShift, double yShift)
{
    if (!view)
        return;
    m_centeredViews.push_back({view, {xShift, yShift}});
    addSubview(view, this, 1);
    centerViews();
}

void KXContainer::removeContent()
{
    for (const auto& [view, shift] : std::exchange(m_centeredViews, {})) {
        if (view && view->parent() == this)
            view->setParent(nullptr);
    }
    while (QLayoutItem* item = layout() ? layout()->itemAt(0) : nullptr)
        item->widget()->setParent(nullptr); // leaves the layout, too
}

void KXContainer::setUserInteractionDisabled(bool isDisabled)
{
    setUserInteractionEnabled(this, !isDisabled);
}

bool KXContainer::event(QEvent* event)
{
    if (event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest)
        centerViews();
    return QWidget::event(event);
}

void KXContainer::centerViews()
{
    std::erase_if(m_centeredViews,
        [this](const CenteredView& item) { return !item.view || item.view->parent() != this; });
    for (const auto& [view, shift] : m_centeredViews) {
        if (view->sizeHint().isValid())
            view->adjustSize();
        const QPointF corner = QRectF(rect()).center() - QRectF(view->rect()).center() + shift;
        view->move(corner.toPoint());
    }
}
