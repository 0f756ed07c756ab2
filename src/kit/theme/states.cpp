#include "theme/states.h"

#include "theme/theme.h"

bool isEnabled(const QStyleOption& option) { return option.state & QStyle::State_Enabled; }

bool isHovered(const QStyleOption& option)
{
    return isEnabled(option) && option.state & QStyle::State_MouseOver;
}

bool isPressed(const QStyleOption& option) { return option.state & QStyle::State_Sunken; }

bool isOn(const QStyleOption& option) { return option.state & QStyle::State_On; }

bool showsFocus(const QStyleOption& option)
{
    return option.state & QStyle::State_HasFocus
        && option.state & QStyle::State_KeyboardFocusChange;
}

QColor textColor(const QStyleOption& option)
{
    return isEnabled(option) ? theme().text : theme().disabledText;
}

QColor surfaceColor(const QStyleOption& option)
{
    if (!isEnabled(option) || isPressed(option))
        return theme().pressed;
    if (isOn(option))
        return theme().selection;
    return isHovered(option) ? theme().hovered : theme().raised;
}

QRect middle(const QRect& rect, int side)
{
    return {
        rect.x() + (rect.width() - side) / 2, rect.y() + (rect.height() - side) / 2, side, side};
}
