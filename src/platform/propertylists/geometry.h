#pragma once

#include <QRectF>
#include <QString>

// Geometry as property lists keep it: "{3, 4}", "{{x, y}, {w, h}}". Unreadable text gives zero.
QString stringFromPoint(QPointF point);
QString stringFromSize(QSizeF size);
QString stringFromRect(QRectF rect);
QPointF pointFromString(const QString& text);
QSizeF sizeFromString(const QString& text);
QRectF rectFromString(const QString& text);
