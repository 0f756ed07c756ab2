#include "canvas/KXOverlayPixelsManager.h"

#include "notifications/names.h"

KXOverlayPixelsManager::KXOverlayPixelsManager()
{
    m_observers.add(KXOptionKeyDidChangeStateNotification, {},
        [this](bool isPressed) { change(m_optionKeyPressed, isPressed); });
}

OverlayPixelsType KXOverlayPixelsManager::overlayPixelsType() const
{
    if (m_optionKeyPressed && m_blackOverlaySliderIsDragging)
        return BlackPixels;
    if (m_optionKeyPressed && m_whiteOverlaySliderIsDragging)
        return WhitePixels;
    return NoPixels;
}

void KXOverlayPixelsManager::setBlackOverlaySliderIsDragging(bool isDragging)
{
    change(m_blackOverlaySliderIsDragging, isDragging);
}

void KXOverlayPixelsManager::setWhiteOverlaySliderIsDragging(bool isDragging)
{
    change(m_whiteOverlaySliderIsDragging, isDragging);
}

void KXOverlayPixelsManager::change(bool& flag, bool value)
{
    const OverlayPixelsType formerType = overlayPixelsType();
    flag = value;
    const OverlayPixelsType type = overlayPixelsType();
    if (type != formerType)
        postNotificationName(KXOverlayPixelsTypeDidChangeNotification, this, type);
}
