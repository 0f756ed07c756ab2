/*
 * Makes one slider the content of a popover. makeView() places it, then viewDidLoad() copies the
 * optional settings into it and ties its blocks to the controller's. A step by the user goes to
 * valueDidChangeBlock first and then to cursorUpdateBlock, so the cursor can reflect what the step
 * changed.
 */
#include "sliders/KXSingleSliderPopoverController.h"

#include "popovers/KXSuperPopoverController.h"
#include "sliders/KXVeltrixSliderView.h"

#include <QVBoxLayout>

QWidget* KXSingleSliderPopoverController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    addOutlet(rows, sliderView, "sliderView");
    return view;
}

void KXSingleSliderPopoverController::viewDidLoad()
{
    view()->setFixedWidth(width == 0 ? 127 : int(width));
    // The range comes first, because defaultValue() and value() read back clamped to it. With a
    // minimum of 10 and no default given, a default of 0 is stored as 10.
    sliderView->setMinimumValue(minValue.value_or(sliderView->minimumValue()));
    sliderView->setMaximumValue(maxValue.value_or(sliderView->maximumValue()));
    sliderView->setDefaultValue(defaultValue.value_or(sliderView->defaultValue()));
    sliderView->setValue(initialValue.value_or(sliderView->value()));
    sliderView->setFillFromValue(fillFromValue);
    sliderView->sliderDidChangeValueBlock = [this](double value) {
        const QPointer<QWidget> content = view(); // ends with this controller
        if (const auto report = valueDidChangeBlock)
            report(value);
        // The report may have ended this controller, and then its members must not be touched.
        if (content)
            updateSliderSlidingCursor();
    };
    sliderView->sliderDidEndChangingValueBlock = [this] {
        if (const auto report = valueDidEndChangingBlock)
            report();
    };
}

void KXSingleSliderPopoverController::updateSliderValue(double value)
{
    // Kept as well, so that a value set before the view loads is picked up by viewDidLoad().
    initialValue = value;
    if (isViewLoaded())
        sliderView->setValue(value);
}

void KXSingleSliderPopoverController::updateSliderSlidingCursor()
{
    const auto newCursor = cursorUpdateBlock; // a copy: it may be replaced or end this controller
    if (!isViewLoaded() || !newCursor)
        return;
    // The block may end this controller, so a local pointer tells whether the slider is still
    // there.
    const QPointer<KXSSliderView> slider = sliderView;
    const QCursor cursor = newCursor();
    if (slider)
        slider->setSlidingCursor(cursor);
}

QRect KXSingleSliderPopoverController::selectedItemRectForSuperPopover() const
{
    if (!isViewLoaded())
        return {};
    // The knob's place is in the slider's coordinates; adding its position gives those of its
    // parent.
    return sliderView->knobRect().translated(sliderView->pos());
}

KXSuperPopoverController* KXSingleSliderPopoverController::superPopoverController()
{
    return KXSuperPopoverController::popoverControllerIfAvailable(view()->window());
}

void KXSingleSliderPopoverController::closePopover()
{
    if (KXSuperPopoverController* popover = superPopoverController())
        popover->closePopover();
}
