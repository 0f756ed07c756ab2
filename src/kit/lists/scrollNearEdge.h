#pragma once

#include "time/KXDelayedCall.h"

#include <QAbstractScrollArea>

// Scrolls a list while something is held near its upper or lower edge, faster the nearer it is.
// Calls goOn a frame later as long as there is more to scroll, since a pointer that rests tells
// nothing.
void scrollNearEdge(QAbstractScrollArea& area, QPoint pointerOnScreen, KXDelayedCall& nextFrame,
    std::function<void()> goOn);
