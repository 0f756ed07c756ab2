#pragma once

#include "basics/KXGuard.h"
#include "controls/KXButton.h"
#include "notifications/KXObservers.h"
#include "sliders/SliderValues.h"
#include "text/KXFineTuneTextField.h"

class KXSingleSliderPopoverController;

// A value in an option strip: its title, which can be dragged, and its number, which opens a
// slider.
class ValueView : public QWidget {
public:
    KXFineTuneTextField* const label;
    KXButton* const button;

    void showValue(); // after it has changed

protected:
    // The title is localized here. The derived class shows the first value.
    ValueView(
        const char* title, const SliderValues& values, const char* suffix, const QString& toolTip);

    virtual double shownValue() const = 0;
    virtual void change(double shown) = 0; // by the slider
    virtual void drag(double delta) = 0; // by the title
    virtual void endChanging() { } // either was let go
    virtual void didOpen(KXSingleSliderPopoverController&) { }

private:
    QString text(double shown) const;
    void openSlider();

    const SliderValues m_values;
    const char* const m_suffix;
    std::weak_ptr<KXSingleSliderPopoverController> m_slider; // while it is open
    KXObservers m_popovers;
    KXGuard m_guard;
};
