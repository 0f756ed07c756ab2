#pragma once

#include <QStyleOption>

// What Qt tells a style about a control, in the words of the kit.
bool isEnabled(const QStyleOption& option);
bool isHovered(const QStyleOption& option);
bool isPressed(const QStyleOption& option);
bool isOn(const QStyleOption& option);
bool showsFocus(const QStyleOption& option);

QColor textColor(const QStyleOption& option);
QColor surfaceColor(const QStyleOption& option); // of a button

QRect middle(const QRect& rect, int side); // a square
