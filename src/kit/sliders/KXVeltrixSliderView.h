#pragma once

#include "sliders/KXSSliderView.h"

// The slider of the program's panels: a zero that nobody has touched yet is not shown, so that a
// panel tells at a glance what was changed.
class KXVeltrixSliderView : public KXSSliderView {
public:
    using KXSSliderView::KXSSliderView;

    bool isChangedValue() const { return m_isChangedValue; } // by the user, since its beginning
    void setIsChangedValue(bool isChanged);

protected:
    QString validateStringValue(const QString& text) const override;
    void sliderDidChangeValue(double value) override;

private:
    bool m_isChangedValue = false;
};
