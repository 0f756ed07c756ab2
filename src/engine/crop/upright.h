#pragma once

#include <QTransform>

// From the center of a stored picture of this EXIF orientation to that of the upright one, y down.
inline QTransform uprightFromStored(int orientation)
{
    switch (orientation) {
    case 2:
        return {-1, 0, 0, 1, 0, 0};
    case 3:
        return {-1, 0, 0, -1, 0, 0};
    case 4:
        return {1, 0, 0, -1, 0, 0};
    case 5:
        return {0, 1, 1, 0, 0, 0};
    case 6:
        return {0, 1, -1, 0, 0, 0};
    case 7:
        return {0, -1, -1, 0, 0, 0};
    case 8:
        return {0, -1, 1, 0, 0, 0};
    }
    return {};
}

// The same with y up.
inline QTransform uprightTransform(int orientation)
{
    const QTransform topForBottom = QTransform::fromScale(1, -1);
    return topForBottom * uprightFromStored(orientation) * topForBottom;
}
