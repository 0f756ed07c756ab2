/*
 * Leaves a zero blank until the user's first change, which sets a flag after the base class has
 * reported it; setValue() alone leaves the flag as it is.
 */
#include "sliders/KXVeltrixSliderView.h"

void KXVeltrixSliderView::setIsChangedValue(bool isChanged)
{
    m_isChangedValue = isChanged;
    update();
}

QString KXVeltrixSliderView::validateStringValue(const QString& text) const
{
    return !m_isChangedValue && text.toFloat() == 0 ? QString() : text;
}

void KXVeltrixSliderView::sliderDidChangeValue(double value)
{
    const QPointer<KXVeltrixSliderView> self(this);
    KXSSliderView::sliderDidChangeValue(value);
    if (self)
        setIsChangedValue(true);
}
