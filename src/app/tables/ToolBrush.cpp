#include "tables/ToolBrush.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "views/KXMouseEvent.h"

static constexpr double kControlSeconds = 0.3; // longer than it takes to press Ctrl+Z

void ToolBrush::flagsChanged(Qt::KeyboardModifiers modifiers)
{
    m_control.cancel();
    const bool isAlt = modifiers.testFlag(Qt::AltModifier);
    if (!isAlt && modifiers.testFlag(Qt::ControlModifier))
        m_control.start(kControlSeconds, [this] { setAltHeld(true); });
    else
        setAltHeld(isAlt);
}

void ToolBrush::strokeWillBegin(const KXMouseEvent& press)
{
    m_control.cancel();
    setAltHeld(press.modifiers & (Qt::AltModifier | Qt::ControlModifier));
    m_isEraserUsed = press.eraser;
}

void ToolBrush::setAltHeld(bool isHeld)
{
    if (std::exchange(m_isAltHeld, isHeld) == isHeld)
        return;
    altDidChange();
    postNotificationName(KXCursorDidChangeNotification);
}

void ToolBrush::proximityChanged(QPointingDevice::PointerType pointer, bool isEntering)
{
    if (pointer != QPointingDevice::PointerType::Eraser)
        return;
    m_isEraserUsed = isEntering;
    postNotificationName(KXCursorDidChangeNotification);
}
