#include "lists/dragFromView.h"

#include <QCursor>
#include <QDrag>
#include <QMimeData>
#include <QWidget>

// The picture hangs where the view was seized.
static QPoint hotSpot(const QWidget* view, const QPixmap& image)
{
    const QPointF seized = view->mapFromGlobal(QCursor::pos());
    const QSizeF size = image.deviceIndependentSize();
    const double x = std::clamp(seized.x() / std::max(1, view->width()), 0.0, 1.0);
    const double y = std::clamp(seized.y() / std::max(1, view->height()), 0.0, 1.0);
    return QPointF(x * size.width(), y * size.height()).toPoint();
}

bool dragFromView(QWidget* view, const QString& type, const QByteArray& data, const QPixmap& image)
{
    auto* content = new QMimeData;
    content->setData(type, data);
    // The window, because a list may replace the view meanwhile.
    auto* drag = new QDrag(view->window());
    drag->setMimeData(content);
    drag->setPixmap(image);
    drag->setHotSpot(hotSpot(view, image));
    return drag->exec(Qt::CopyAction | Qt::MoveAction, Qt::MoveAction) != Qt::IgnoreAction;
}
