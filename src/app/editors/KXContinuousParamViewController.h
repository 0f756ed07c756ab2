#pragma once

#include "editors/HistoryGesture.h"
#include "editors/KXParamViewController.h"
#include "sliders/KXVeltrixSliderView.h"

// A number as a slider.
class KXContinuousParamViewController : public KXParamViewController {
public:
    KXVeltrixSliderView* sliderView = nullptr;

protected:
    QWidget* makeView() override;
    void parameterWillChange() override { sliderView->endChanging(); }
    void parameterDidChange() override;
    void parameterValueDidChange() override;

private:
    struct Range {
        double min, max;
    };
    Range visibleRange() const; // what the slider shows in place of the stored values
    double visibleParamValueFromValue(double value) const;
    double paramValueFromVisibleValue(double value) const;

    void sliderDidChangeValue(double visibleValue);
    void sliderDidEndChangingValue();

    HistoryGesture m_gesture;
    bool m_showsGrid = false;
};
