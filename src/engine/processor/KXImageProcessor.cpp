#include "processor/KXImageProcessor.h"

#include "notifications/KXNotification.h"

void KXImageProcessor::rotateFlip(int direction)
{
    static constexpr int next[4][8] = {// for the orientations 1 to 8
        {8, 5, 6, 7, 4, 1, 2, 3}, {6, 7, 8, 5, 2, 3, 4, 1}, {2, 1, 4, 3, 6, 5, 8, 7},
        {4, 3, 2, 1, 8, 7, 6, 5}};
    if (direction < 0 || direction > 3)
        return;
    m_orientation = next[direction][m_orientation - 1];
    postNotificationName(kKXImageProcessorImageOrientationDidChange, this);
}
