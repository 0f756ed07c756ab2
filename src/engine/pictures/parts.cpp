#include "pictures/parts.h"

#include <tbb/parallel_for.h>

bool forEachPart(QRect rect, int reach, std::stop_token stop, const std::function<void(QRect)>& f)
{
    const int width = reach > 32 ? 512 : 256, height = reach > 32 ? 512 : reach > 0 ? 256 : 64;
    const int columns = (rect.width() + width - 1) / width,
              rows = (rect.height() + height - 1) / height;
    tbb::parallel_for(0, columns * rows, [&](int i) {
        const QPoint corner = rect.topLeft() + QPoint(i % columns * width, i / columns * height);
        if (!stop.stop_requested())
            f(QRect(corner, QSize(width, height)).intersected(rect));
    });
    return !stop.stop_requested();
}
