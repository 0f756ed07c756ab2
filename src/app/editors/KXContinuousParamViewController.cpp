#include "editors/KXContinuousParamViewController.h"

#include "canvas/KXGridView.h"
#include "canvas/KXOverlayPixelsManager.h"
#include "document/RWCommon.h"

QWidget* KXContinuousParamViewController::makeView()
{
    sliderView = new KXVeltrixSliderView;
    sliderView->setObjectName("sliderView");
    sliderView->sliderDidChangeValueBlock = [this](double value) { sliderDidChangeValue(value); };
    sliderView->sliderDidEndChangingValueBlock = [this] { sliderDidEndChangingValue(); };
    // Straight lines are judged by the grid of the canvas. The parameter may end before the drag.
    sliderView->highlightedCallback = [this](bool isHighlighted) {
        if (isHighlighted)
            m_showsGrid = parameter() && parameter()->bendsLines();
        if (m_showsGrid)
            postNotificationName(kKXSliderViewHighlightedNotification, mainModel, isHighlighted);
    };
    return sliderView;
}

// ---- values

// What the slider shows in place of the stored values.
static std::pair<double, double> visibleRange(const KXEffectParameter& parameter)
{
    return {parameter.visibleMin().value_or(parameter.minValue()),
        parameter.visibleMax().value_or(parameter.maxValue())};
}

static double visibleValue(const KXEffectParameter& parameter, double value)
{
    const auto [min, max] = visibleRange(parameter);
    return RWCommon::mappedValue(value, parameter.minValue(), parameter.maxValue(), min, max);
}

static KXNumberFormatter formatterOf(const KXEffectParameter& parameter)
{
    return {parameter.valueMapper() ? "0" : parameter.numberFormat(), // kelvin have no sign
        parameter.numberMultiplier().value_or(1)};
}

QString KXContinuousParamViewController::textOfValue(
    const KXEffectParameter& parameter, double value)
{
    return formatterOf(parameter).textOf(visibleValue(parameter, value));
}

double KXContinuousParamViewController::visibleParamValueFromValue(double value) const
{
    return visibleValue(*parameter(), value);
}

double KXContinuousParamViewController::paramValueFromVisibleValue(double value) const
{
    const auto [min, max] = visibleRange(*parameter());
    return RWCommon::mappedValue(value, min, max, parameter()->minValue(), parameter()->maxValue());
}

// ---- from the parameter to the slider

// Colors of kelvins are evenly spread in these, on both sides of the one in the slider's middle.
static QList<double> placesOfColors(const KXEffectParameter& parameter)
{
    QList<double> places;
    const auto map = parameter.valueMapper();
    const int last = int(parameter.defaultGradientColors().size()) - 1;
    const int inMiddle = parameter.rawDefColorIdx();
    if (!map || inMiddle <= 0 || inMiddle >= last)
        return places;
    const double middle = map(0, false);
    for (int i = 0; i <= last; ++i) {
        const double value = i < inMiddle
            ? RWCommon::mappedValue(i, 0, inMiddle, parameter.minValue(), middle)
            : RWCommon::mappedValue(i, inMiddle, last, middle, parameter.maxValue());
        places << (map(value, true) + 100) / 200;
    }
    return places;
}

static double keyboardStep(const KXEffectParameter& parameter, double range)
{
    constexpr double kelvins = 50, justVisible = 1;
    if (parameter.valueMapper())
        return kelvins;
    return parameter.identifier().endsWith("Exposure") ? justVisible : range / 100;
}

void KXContinuousParamViewController::parameterDidChange()
{
    const auto [min, max] = visibleRange(*parameter());
    const std::vector<QColor> colors = parameter()->defaultGradientColors();
    sliderView->setTitleString(parameter()->name());
    sliderView->setNumberFormatter(formatterOf(*parameter()));
    sliderView->setMinimumValue(min);
    sliderView->setMaximumValue(max);
    sliderView->valueMapper = parameter()->valueMapper();
    sliderView->setDefaultValue(visibleParamValueFromValue(parameter()->defaultValue()));
    sliderView->setGradientColors(QList<QColor>(colors.begin(), colors.end()));
    sliderView->setGradientLocations(placesOfColors(*parameter()));
    sliderView->setKeyboardStep(keyboardStep(*parameter(), max - min));
    sliderView->setHideValueWhenDefault(false);
    parameterValueDidChange();
}

// From now on a panel tells at a glance what was changed.
void KXContinuousParamViewController::parameterWasReset()
{
    sliderView->setHideValueWhenDefault(true);
}

// The slider itself marks a change by the hand after this; a reset or an undo takes the mark away.
void KXContinuousParamViewController::parameterValueDidChange()
{
    sliderView->setIsChangedValue(false);
    sliderView->setValue(visibleParamValueFromValue(parameter()->value()));
}

// ---- from the slider to the parameter

void KXContinuousParamViewController::sliderDidChangeValue(double shownValue)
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
    if (shownValue == visibleParamValueFromValue(parameter()->value()))
        return;
    m_gesture.willChange(*parameter(), parameter()->stepName(), isDrag, sliderView->valueText());
    parameter()->setContinuousChangedValue(paramValueFromVisibleValue(shownValue));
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
