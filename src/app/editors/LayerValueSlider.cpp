#include "editors/LayerValueSlider.h"

LayerValueSlider::LayerValueSlider(const Value& value, std::shared_ptr<KXLayer> layer)
    : m_value(value)
{
    setLayer(std::move(layer));
}

void LayerValueSlider::setLayer(std::shared_ptr<KXLayer> layer)
{
    if (layer && layer == m_layer.lock()) // null always goes on: the old layer may have ended
        return;
    m_layer = layer;
    m_observers.clear();
    if (layer)
        m_observers.add(m_value.notification, layer, [this] {
            if (isViewLoaded())
                sliderView->setValue(percent());
        });
    if (isViewLoaded())
        showLayer();
}

double LayerValueSlider::percent() const
{
    const auto layer = m_layer.lock();
    return layer ? (layer.get()->*m_value.get)() * 100 : 0;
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
    const auto layer = m_layer.lock();
    if (!layer || value == percent())
        return;
    m_gesture.willChange(layer->historyManager(), m_value.stepName,
        sliderView->state() == KXSSliderView::Moving, sliderView->valueText());
    (layer.get()->*m_value.set)(value / 100);
}
