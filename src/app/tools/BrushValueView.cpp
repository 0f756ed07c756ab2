#include "tools/BrushValueView.h"

#include "commands/KXUIValidator.h"
#include "menus/keyText.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSingleSliderPopoverController.h"

static QString toolTipOf(const BrushValue& value)
{
    const QString title = localized(value.title);
    const QString less = textOfKey(KXUIValidator::keyEquivalentMark(value.less));
    const QString more = textOfKey(KXUIValidator::keyEquivalentMark(value.more));
    return more.isEmpty() ? title : QString("%1 (%2, %3)").arg(title, less, more);
}

BrushValueView::BrushValueView(const BrushValue& value, KXBaseSettings& brush)
    : ValueView(value.title, value.values, value.suffix, toolTipOf(value))
    , m_value(value)
    , m_brush(brush)
{
    showValue();
}

void BrushValueView::drag(double delta)
{
    (m_brush.*m_value.set)((m_brush.*m_value.get)() + delta);
    label->setCustomCursor(m_brush.currentBrushCursorInAdjustMode(true));
}

void BrushValueView::didOpen(KXSingleSliderPopoverController& slider)
{
    slider.cursorUpdateBlock
        = [&brush = m_brush] { return brush.currentBrushCursorInAdjustMode(true); };
}
