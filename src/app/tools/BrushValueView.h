#pragma once

#include "basics/KXGuard.h"
#include "controls/KXButton.h"
#include "notifications/KXObservers.h"
#include "text/KXFineTuneTextField.h"
#include "tools/BrushValue.h"

class KXSingleSliderPopoverController;

// A value of the brush in an option strip: its title, which can be dragged, and its number, which
// opens a slider. Both show the brush at its size while they change it.
class BrushValueView : public QWidget {
public:
    BrushValueView(const BrushValue& value, KXBaseSettings& brush);

    KXFineTuneTextField* const label;
    KXButton* const button;

    void showValue(); // after the brush has changed

private:
    void drag(double delta);
    void openSlider();

    const BrushValue& m_value;
    KXBaseSettings& m_brush;
    std::weak_ptr<KXSingleSliderPopoverController> m_slider; // while it is open
    KXObservers m_popovers;
    KXGuard m_guard;
};
