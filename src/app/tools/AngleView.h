#pragma once

#include "text/KXFineTuneTextField.h"

class KXSSliderView;

// An angle in an option strip: its title, which can be dragged, and a slider whose number can be
// typed.
class AngleView : public QWidget {
public:
    explicit AngleView(double largestAngle); // degrees, to both sides

    std::function<void(double degrees, bool isDrag)> didChange; // at each step
    std::function<void()> didEndChanging;

    void showAngle(double degrees);
    static QString textOfAngle(double degrees); // as it is shown

    QSize sizeHint() const override { return minimumSizeHint(); } // grows into what others leave

private:
    KXFineTuneTextField* const angleFineTuneTextField;
    KXSSliderView* const angleSlider;
};
