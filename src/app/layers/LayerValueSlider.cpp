#include "layers/LayerValueSlider.h"

LayerValueSlider::LayerValueSlider(const Value& value, std::shared_ptr<KXLayer> layer)
    : m_value(value)
{
    setLayer(std::move(layer));
}

void LayerValueSlider::setLayer(std::shared_ptr<KXLayer> layer)
{
    if (layer == m_layer)
        return;
    m_layer = std::move(layer);
    m_observers.clear();
    if (m_layer)
        m_observers.add(m_value.notification, m_layer, [this] {
            if (isViewLoaded())
                sliderView->setValue(percent());
        });
    if (isViewLoaded())
        showLayer();
}

double LayerValueSlider::percent() const
{
    return m_layer ? (m_layer.get()->*m_value.get)() * 100 : 0;
}

QWidget* LayerValueSlider::makeView()
{
    sliderView = new KXVeltrixSliderView;
    sliderView->setObjectName("sliderView");
    sliderView->setTitleString(m_value.title);
    sliderView->setFillFromValue(0);
    sliderView->setIsChangedValue(true); // nothing is a strength too
    showLayer();
    sliderView->sliderDidChangeValueBlock = [this](double value) { valueDidChange(value); };
    sliderView->sliderDidEndChangingValueBlock = [this] { m_gesture.end(); };
    return sliderView;
}

void LayerValueSlider::showLayer()
{
    sliderView->setDefaultValue(m_value.resetsToWhole ? 100 : percent());
    sliderView->setValue(percent());
}

void LayerValueSlider::valueDidChange(double value)
{
    if (!m_layer || value == percent())
        return;
    m_gesture.willChange(
        m_layer->historyManager(), m_value.stepName, sliderView->state() == KXSSliderView::Moving);
    (m_layer.get()->*m_value.set)(value / 100);
}
