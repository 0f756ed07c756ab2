#include "effects/KXContinuousParamViewController.h"

#include "canvas/KXOverlayPixelsManager.h"
#include "document/RWCommon.h"

QWidget* KXContinuousParamViewController::makeView()
{
    sliderView = new KXVeltrixSliderView;
    sliderView->setObjectName("sliderView");
    sliderView->sliderDidChangeValueBlock = [this](double value) { sliderDidChangeValue(value); };
    sliderView->sliderDidEndChangingValueBlock = [this] { sliderDidEndChangingValue(); };
    sliderView->highlightedCallback = [this](bool isHighlighted) {
        if (const auto report = highlightedCallback)
            report(isHighlighted);
    };
    return sliderView;
}

// ---- values

KXContinuousParamViewController::Range KXContinuousParamViewController::visibleRange() const
{
    return {parameter()->visibleMin().value_or(parameter()->minValue()),
        parameter()->visibleMax().value_or(parameter()->maxValue())};
}

double KXContinuousParamViewController::visibleParamValueFromValue(double value) const
{
    const auto [min, max] = visibleRange();
    return RWCommon::mappedValue(value, parameter()->minValue(), parameter()->maxValue(), min, max);
}

double KXContinuousParamViewController::paramValueFromVisibleValue(double value) const
{
    const auto [min, max] = visibleRange();
    return RWCommon::mappedValue(value, min, max, parameter()->minValue(), parameter()->maxValue());
}

// ---- from the parameter to the slider

void KXContinuousParamViewController::parameterDidChange()
{
    const auto [min, max] = visibleRange();
    const std::vector<QColor> colors = parameter()->defaultGradientColors();
    sliderView->setTitleString(parameter()->name());
    sliderView->setNumberFormatter(
        {parameter()->valueMapper() ? "0" : parameter()->numberFormat(), // kelvin have no sign
            parameter()->numberMultiplier().value_or(1)});
    sliderView->setMinimumValue(min);
    sliderView->setMaximumValue(max);
    sliderView->valueMapper = parameter()->valueMapper();
    sliderView->setDefaultValue(visibleParamValueFromValue(parameter()->defaultValue()));
    sliderView->setGradientColors(QList<QColor>(colors.begin(), colors.end()));
    // A step of the exposure is one that the eye just sees.
    sliderView->setKeyboardStep(
        parameter()->identifier().endsWith("Exposure") ? 1 : (max - min) / 100);
    parameterValueDidChange();
}

// The slider itself marks a change by the hand after this; a reset or an undo takes the mark away.
void KXContinuousParamViewController::parameterValueDidChange()
{
    sliderView->setIsChangedValue(false);
    sliderView->setValue(visibleParamValueFromValue(parameter()->value()));
}

// ---- from the slider to the parameter

void KXContinuousParamViewController::sliderDidChangeValue(double visibleValue)
{
    if (!parameter())
        return;
    const bool isDrag = sliderView->state() == KXSSliderView::Moving;
    if (isDrag && mainModel) {
        KXOverlayPixelsManager& overlay
            = *mainModel->appState()->settings<KXOverlayPixelsManager>();
        const OverlayPixelsType pixels = parameter()->overlayPixelsType();
        overlay.setBlackOverlaySliderIsDragging(pixels == BlackPixels);
        overlay.setWhiteOverlaySliderIsDragging(pixels == WhitePixels);
    }
    // Compared as it is shown: the way there and back rounds, and a release must not end the redo.
    if (visibleValue == visibleParamValueFromValue(parameter()->value()))
        return;
    m_gesture.willChange(*parameter(), parameter()->name(), isDrag);
    parameter()->setContinuousChangedValue(paramValueFromVisibleValue(visibleValue));
}

void KXContinuousParamViewController::sliderDidEndChangingValue()
{
    m_gesture.end();
    if (!mainModel)
        return;
    KXOverlayPixelsManager& overlay = *mainModel->appState()->settings<KXOverlayPixelsManager>();
    overlay.setWhiteOverlaySliderIsDragging(false);
    overlay.setBlackOverlaySliderIsDragging(false);
}
