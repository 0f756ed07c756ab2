#pragma once

#include <QPixmap>

class QPainterPath;
class QWidget;

QPixmap imageRepresentation(QWidget* view); // also of a hidden one
QPixmap imageWithCornerRadius(const QPixmap& image, double radius); // in points

// The last segment ends where the one before it does; a path without segments gets empty.
void removeLastPoint(QPainterPath& path);
