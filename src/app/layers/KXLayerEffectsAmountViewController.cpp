#include "layers/KXLayerEffectsAmountViewController.h"

KXLayerEffectsAmountViewController::KXLayerEffectsAmountViewController(
    std::shared_ptr<KXLayer> layer)
    : m_layer(std::move(layer))
{
}

QWidget* KXLayerEffectsAmountViewController::makeView()
{
    sliderView = new KXVeltrixSliderView;
    sliderView->setObjectName("sliderView");
    sliderView->setTitleString("Filters Amount");
    sliderView->setDefaultValue(100);
    sliderView->setFillFromValue(0);
    sliderView->setIsChangedValue(true); // nothing is a strength too
    const auto showAmount = [this] { sliderView->setValue(m_layer->effectsAmount() * 100); };
    showAmount();
    sliderView->sliderDidChangeValueBlock = [this](double value) {
        if (value / 100 == m_layer->effectsAmount())
            return;
        const bool isDrag = sliderView->state() == KXSSliderView::Moving;
        m_gesture.willChange(m_layer->historyManager(), "Amount", isDrag);
        m_layer->setEffectsAmount(value / 100);
    };
    sliderView->sliderDidEndChangingValueBlock = [this] { m_gesture.end(); };
    m_observers.add(kKXImageLayerEffectsAmountDidChange, m_layer, showAmount);
    return sliderView;
}
