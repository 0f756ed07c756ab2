#include "lists/scrollNearEdge.h"

#include <QScrollBar>

void scrollNearEdge(QAbstractScrollArea& area, QPoint pointerOnScreen, KXDelayedCall& nextFrame,
    std::function<void()> goOn)
{
    static constexpr int edgeHeight = 40;
    static constexpr double secondsPerFrame = 1. / 60;

    const QWidget* view = area.viewport();
    const int belowTop = view->mapFromGlobal(pointerOnScreen).y();
    const int aboveBottom = view->height() - belowTop;
    const int speed = belowTop < edgeHeight ? belowTop - edgeHeight
        : aboveBottom < edgeHeight          ? edgeHeight - aboveBottom
                                            : 0;
    QScrollBar* bar = area.verticalScrollBar();
    const int value = bar->value();
    bar->setValue(value + std::clamp(speed / 3, -16, 16));
    if (bar->value() != value)
        nextFrame.start(secondsPerFrame, std::move(goOn));
}
