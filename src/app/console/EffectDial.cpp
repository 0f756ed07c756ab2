#include "console/EffectDial.h"

#include "document/KXDocument.h"
#include "document/RWCommon.h"
#include "editors/KXContinuousParamViewController.h"

bool EffectDial::turn(
    KXDocument& document, const QString& effect, const QString& parameterName, double deltaValue)
{
    const auto processor = document.imageProcessor();
    const auto parameter = RWCommon::effectParameterWithIdentifier(
        parameterName, effect, processor ? processor->activeLayer() : nullptr);
    if (!parameter || !document.appState()->canShowPanels())
        return false;
    const auto [least, most] = parameter->valueMapper()
        ? std::pair(-100., 100.)
        : std::pair(parameter->minValue(), parameter->maxValue());
    const double place = std::clamp(parameter->sliderValue() + deltaValue, least, most);
    const double value = parameter->valueOfSlider(place);
    if (value == parameter->value()) // at its end: a step would only cut off what can be redone
        return true;
    if (m_turnedParameter.lock() != parameter)
        m_gesture = {};
    m_turnedParameter = parameter;
    m_gesture.willChange(*parameter, parameter->stepName(), false,
        KXContinuousParamViewController::textOfValue(*parameter, value));
    parameter->setContinuousChangedValue(value);
    m_gesture.end();
    return true;
}
