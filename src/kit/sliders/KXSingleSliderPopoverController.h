#pragma once

#include "controllers/KXBundleViewController.h"

#include <QCursor>

#include <functional>
#include <optional>

class KXSuperPopoverController;
class KXVeltrixSliderView;

// One slider as the content of a small popover. What it shows is set before the view is made.
class KXSingleSliderPopoverController : public KXBundleViewController {
public:
    std::optional<double> minValue, maxValue, defaultValue, initialValue; // none: the slider's own
    std::optional<double> fillFromValue; // where the lit part begins; none: default
    double width = 0; // of the content; 0 = 127

    std::function<void(double value)> valueDidChangeBlock; // for each step
    std::function<void()> valueDidEndChangingBlock;
    std::function<QCursor()> cursorUpdateBlock; // after each step; shown while dragging

    KXVeltrixSliderView* sliderView = nullptr;

    void updateSliderValue(double value); // calls no block
    void updateSliderSlidingCursor();
    // The place of the knob in the view; empty before there is one.
    QRect selectedItemRectForSuperPopover() const;
    // The popover that shows this slider, or null.
    KXSuperPopoverController* superPopoverController();
    void closePopover();

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
};
