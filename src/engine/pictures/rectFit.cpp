#include "pictures/rectFit.h"

#include <cmath>

static int down(double length) { return int(std::floor(length)); }

QRect rectFit(QSize picture, QSize target)
{
    const QSizeF part = QSizeF(target).scaled(picture, Qt::KeepAspectRatio);
    const QSizeF rest = (QSizeF(picture) - part) / 2;
    const QSize whole = QSize(down(part.width()), down(part.height())).expandedTo({1, 1});
    return {{down(rest.width()), down(rest.height())}, whole.boundedTo(picture)};
}
