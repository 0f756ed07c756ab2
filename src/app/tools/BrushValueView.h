#pragma once

#include "tools/BrushValue.h"
#include "tools/ValueView.h"

// A value of the brush in an option strip. Title and slider show the brush at its size while they
// change it.
class BrushValueView : public ValueView {
public:
    BrushValueView(const BrushValue& value, KXBaseSettings& brush);

private:
    double shownValue() const override { return m_value.shownOf(m_brush); }
    void change(double shown) override { m_value.change(m_brush, shown); }
    void drag(double delta) override;
    void endChanging() override { label->setCustomCursor(Qt::SizeHorCursor); }
    void didOpen(KXSingleSliderPopoverController& slider) override;

    const BrushValue& m_value;
    KXBaseSettings& m_brush;
};
