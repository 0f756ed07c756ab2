#pragma once

// The pixel that stands for one outside a row of that size: mirrored about the center of the last
// pixel, which keeps the colors of a sensor in their places.
inline int mirrored(int position, int size)
{
    if (size == 1)
        return 0;
    while (position < 0 || position >= size)
        position = position < 0 ? -position : 2 * (size - 1) - position;
    return position;
}
