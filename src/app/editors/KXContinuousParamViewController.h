#pragma once

#include "editors/HistoryGesture.h"
#include "editors/KXParamViewController.h"
#include "sliders/KXVeltrixSliderView.h"

// A number as a slider.
class KXContinuousParamViewController : public KXParamViewController {
public:
    KXVeltrixSliderView* sliderView = nullptr;

    static QString textOfValue(const KXEffectParameter& parameter, double value); // as it is shown

protected:
    QWidget* makeView() override;
    void parameterWillChange() override { sliderView->endChanging(); }
    void parameterDidChange() override;
    void parameterValueDidChange() override;
    void parameterWasReset() override;

private:
    double visibleParamValueFromValue(double value) const;
    double paramValueFromVisibleValue(double value) const;

    void sliderDidChangeValue(double shownValue);
    void sliderDidEndChangingValue();

    HistoryGesture m_gesture;
    bool m_showsGrid = false;
};
