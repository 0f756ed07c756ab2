// The cursor that tells how large the picture gets while its frame is dragged.

#include "canvas/cursorPictures.h"
#include "canvas/cursors.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

static constexpr QSizeF kPopupSize(144, 26);

static void paintPopup(QPainter& painter, QSizeF croppedSize)
{
    const QRectF place({}, kPopupSize);
    paintShape(painter, place, theme().cornerRadius, theme().panel, theme().line);

    painter.setFont(kitFont(11));
    const auto paintNumber = [&](double x, const QString& label, double number) {
        const auto paintText = [&](const QString& text, const QColor& color) {
            painter.setPen(color);
            painter.drawText(place.adjusted(x, 0, 0, 0), Qt::AlignVCenter, text);
            x += painter.fontMetrics().horizontalAdvance(text);
        };
        paintText(label, theme().secondaryText);
        paintText(QString(" %1").arg(number, 0, 'f', 0), Qt::white);
    };
    paintNumber(16, localized("W:"), croppedSize.width());
    paintNumber(8 + place.center().x(), localized("H:"), croppedSize.height());
}

QCursor cursorByAddingSizePopup(const QCursor& cursor, QSizeF size, QPoint side)
{
    const QPixmap picture = cursor.pixmap();
    if (side.isNull() || picture.isNull())
        return cursor;

    // The popup keeps clear of the frame: it lies on the side of the cursor away from the edge.
    const QSizeF free = kPopupSize + picture.deviceIndependentSize();
    const double x = free.width() * (1 - side.x()) / 2, y = free.height() * (1 + side.y()) / 2;
    return cursorWithPixmap(paintedPixmap(free + kPopupSize, [&](QPainter& painter) {
        painter.save();
        painter.translate(std::floor(x), std::floor(y));
        paintPopup(painter, size);
        painter.restore();
        painter.drawPixmap(QPointF(kPopupSize.width(), kPopupSize.height()), picture);
    }));
}
