#pragma once

#include "sliders/KXNumberFormatter.h"

#include <QRect>

#include <functional>

class KXEditableTextField;
class QWidget;

// Lets the user type a number over its place in a view. The field ends itself; the function gets
// the number if it is another one than shown.
KXEditableTextField* typeNumber(QWidget* view, const QRect& place, double value,
    const KXNumberFormatter& formatter, std::function<void(double value)> didType);

// Ends the typing as a press elsewhere would. False when the text is refused.
bool endTyping(const QWidget* window);
