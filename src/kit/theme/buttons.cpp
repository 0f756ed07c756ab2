#include "theme/buttons.h"

#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"

#include <QPainter>

static const int kLabelMargin = 12;
static const int kMenuArrow = 16;

static bool isDefault(const QStyleOptionButton& button)
{
    return button.features & QStyleOptionButton::DefaultButton && isEnabled(button);
}

static QColor accentFor(const QStyleOption& option)
{
    if (isPressed(option))
        return theme().accent.darker(115);
    return isHovered(option) ? theme().accent.lighter(108) : theme().accent;
}

void paintPushButton(QPainter& painter, const QStyleOptionButton& button)
{
    const bool isFlat = button.features & QStyleOptionButton::Flat;
    const bool isAtRest = !isOn(button) && !isPressed(button) && !isHovered(button);
    const QColor color = isDefault(button) ? accentFor(button) : surfaceColor(button);
    if (!isFlat || !isAtRest)
        paintShape(painter, button.rect, theme().cornerRadius, color);
    if (showsFocus(button) && isDefault(button))
        paintFocusOnAccent(painter, button.rect, theme().cornerRadius);
    else if (showsFocus(button))
        paintFocus(painter, button.rect, theme().cornerRadius);

    if (button.features & QStyleOptionButton::HasMenu) {
        const QRect end(0, 0, kMenuArrow, button.rect.height());
        const QRect arrow = end.translated(button.rect.right() - kMenuArrow - 4, 0);
        paintChevron(painter, middle(QStyle::visualRect(button.direction, button.rect, arrow), 10),
            Qt::DownArrow, pushButtonTextColor(button));
    }
}

QColor pushButtonTextColor(const QStyleOptionButton& button)
{
    if (isDefault(button))
        return theme().accentText;
    return isOn(button) && isEnabled(button) ? theme().accent : textColor(button);
}

QSize pushButtonSize(const QStyleOptionButton& button, QSize label)
{
    const int shortest = button.text.isEmpty() ? 0 : 72;
    return {std::max(label.width() + 2 * kLabelMargin, shortest),
        std::max(label.height() + 4, theme().controlHeight)};
}

void paintToolButton(QPainter& painter, const QStyleOption& button)
{
    const bool isRaised = !(button.state & QStyle::State_AutoRaise);
    if (isRaised || isOn(button) || isPressed(button) || isHovered(button))
        paintShape(painter, button.rect, theme().cornerRadius, surfaceColor(button));
}

// The ground of a check box or radio button.
static void paintMarkField(QPainter& painter, const QStyleOption& option, double radius)
{
    const bool isMarked = option.state & (QStyle::State_On | QStyle::State_NoChange);
    if (!isEnabled(option))
        paintShape(painter, option.rect, radius, theme().pressed, theme().line);
    else if (isMarked)
        paintShape(painter, option.rect, radius, accentFor(option));
    else
        paintShape(painter, option.rect, radius,
            isPressed(option) ? theme().pressed : theme().field,
            isHovered(option) ? theme().secondaryText : theme().disabledText);
}

void paintCheckBox(QPainter& painter, const QStyleOption& box)
{
    paintMarkField(painter, box, theme().cornerRadius - 1);
    const QColor color = isEnabled(box) ? theme().accentText : theme().disabledText;
    if (box.state & QStyle::State_NoChange)
        paintShape(painter, QRectF(box.rect).adjusted(4, 7, -4, -7), 1, color);
    else if (isOn(box))
        paintCheckMark(painter, box.rect, color);
}

void paintRadioButton(QPainter& painter, const QStyleOption& button)
{
    paintMarkField(painter, button, button.rect.height() / 2.0);
    if (isOn(button))
        paintShape(painter, QRectF(button.rect).adjusted(5, 5, -5, -5), 3,
            isEnabled(button) ? theme().accentText : theme().disabledText);
}
