#include "theme/fields.h"

#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QPainter>

static const int kArrowWidth = 20; // at the end of a box
static const int kTextMargin = 8;

static QColor borderColor(const QStyleOption& field)
{
    if (!isEnabled(field))
        return theme().pressed;
    if (field.state & QStyle::State_HasFocus)
        return theme().disabledText;
    return isHovered(field) ? theme().selection : theme().line;
}

void paintField(QPainter& painter, const QStyleOption& field)
{
    const QColor ground = field.palette.color(QPalette::Base);
    paintShape(painter, field.rect, theme().cornerRadius, ground, borderColor(field));
    if (showsFocus(field))
        paintFocus(painter, field.rect, theme().cornerRadius);
}

void paintTextField(QPainter& painter, const QStyleOptionFrame& field)
{
    const QObject* owner = field.styleObject ? field.styleObject->parent() : nullptr;
    if (field.lineWidth > 0)
        paintField(painter, field);
    else if (!dynamic_cast<const QAbstractSpinBox*>(owner)
        && !dynamic_cast<const QComboBox*>(owner))
        painter.fillRect(field.rect, field.palette.base());
}

static void paintStep(QPainter& painter, const QStyleOptionSpinBox& box, QStyle::SubControl part,
    QAbstractSpinBox::StepEnabledFlag direction)
{
    const QRect place = spinBoxPart(box, part);
    const bool isUsed = box.activeSubControls == part && isEnabled(box);
    const bool canStep = box.stepEnabled & direction && isEnabled(box);
    const QColor color = !canStep ? theme().disabledText
        : isUsed                  ? theme().text
                                  : theme().secondaryText;
    if (isUsed && canStep)
        paintShape(painter, place.adjusted(1, 0, 0, 0), theme().cornerRadius - 1,
            isPressed(box) ? theme().pressed : theme().raised);
    paintChevron(painter, middle(place, 8),
        part == QStyle::SC_SpinBoxUp ? Qt::UpArrow : Qt::DownArrow, color);
}

void paintSpinBox(QPainter& painter, const QStyleOptionSpinBox& box)
{
    if (box.frame)
        paintField(painter, box);
    if (box.buttonSymbols == QAbstractSpinBox::NoButtons)
        return;
    paintStep(painter, box, QStyle::SC_SpinBoxUp, QAbstractSpinBox::StepUpEnabled);
    paintStep(painter, box, QStyle::SC_SpinBoxDown, QAbstractSpinBox::StepDownEnabled);
}

QRect spinBoxPart(const QStyleOptionSpinBox& box, QStyle::SubControl part)
{
    const bool hasButtons = box.buttonSymbols != QAbstractSpinBox::NoButtons;
    const int frame = box.frame ? 2 : 0;
    const QRect inside = box.rect.adjusted(frame, frame, -frame, -frame);
    const QRect buttons = inside.adjusted(inside.width() - kArrowWidth + frame, 0, 0, 0);
    QRect place = box.rect;
    if (part == QStyle::SC_SpinBoxEditField)
        place = inside.adjusted(kTextMargin / 2, 0, hasButtons ? -buttons.width() : 0, 0);
    else if (part != QStyle::SC_SpinBoxFrame && !hasButtons)
        return {};
    else if (part == QStyle::SC_SpinBoxUp)
        place = buttons.adjusted(0, 0, 0, -buttons.height() / 2);
    else if (part == QStyle::SC_SpinBoxDown)
        place = buttons.adjusted(0, (buttons.height() + 1) / 2, 0, 0);
    return QStyle::visualRect(box.direction, box.rect, place);
}

void paintComboBox(QPainter& painter, const QStyleOptionComboBox& box)
{
    if (box.editable) {
        paintField(painter, box);
    } else if (box.frame || isHovered(box)) {
        paintShape(painter, box.rect, theme().cornerRadius, surfaceColor(box));
        if (showsFocus(box))
            paintFocus(painter, box.rect, theme().cornerRadius);
    }
    paintChevron(painter, middle(comboBoxPart(box, QStyle::SC_ComboBoxArrow), 10), Qt::DownArrow,
        isEnabled(box) ? theme().secondaryText : theme().disabledText);
}

void paintComboBoxLabel(QPainter& painter, const QStyleOptionComboBox& box)
{
    if (box.editable)
        return;
    QRect text = comboBoxPart(box, QStyle::SC_ComboBoxEditField);
    if (!box.currentIcon.isNull()) {
        const QRect icon(text.topLeft(), QSize(box.iconSize.width(), text.height()));
        box.currentIcon.paint(&painter, QStyle::visualRect(box.direction, text, icon),
            Qt::AlignCenter, isEnabled(box) ? QIcon::Normal : QIcon::Disabled);
        const int used = box.iconSize.width() + 6;
        text = QStyle::visualRect(box.direction, text, text.adjusted(used, 0, 0, 0));
    }
    painter.setPen(textColor(box));
    painter.drawText(text,
        int(QStyle::visualAlignment(box.direction, Qt::AlignLeft) | Qt::AlignVCenter),
        box.fontMetrics.elidedText(box.currentText, Qt::ElideRight, text.width()));
}

QRect comboBoxPart(const QStyleOptionComboBox& box, QStyle::SubControl part)
{
    QRect place = box.rect;
    if (part == QStyle::SC_ComboBoxListBoxPopup)
        place.adjust(0, 0, 0, 3); // the list opens below
    else if (part == QStyle::SC_ComboBoxArrow)
        place.setLeft(place.right() + 1 - kArrowWidth - 2);
    else if (part == QStyle::SC_ComboBoxEditField)
        place.adjust(box.editable ? kTextMargin / 2 : kTextMargin, 1, -kArrowWidth - 2, -1);
    return QStyle::visualRect(box.direction, box.rect, place);
}
