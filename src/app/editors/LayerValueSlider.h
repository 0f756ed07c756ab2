#pragma once

#include "basics/KXWeak.h"
#include "controllers/KXBundleViewController.h"
#include "editors/HistoryGesture.h"
#include "layers/KXLayer.h"
#include "sliders/KXVeltrixSliderView.h"

// One slider on one value of a layer, in percent. Each movement is one step of the history.
class LayerValueSlider : public KXBundleViewController {
public:
    KXVeltrixSliderView* sliderView = nullptr;

protected:
    struct Value {
        const char *title, *stepName, *notification;
        double (KXLayer::*get)() const; // 0 to 1
        void (KXLayer::*set)(double value);
        bool resetsToWhole = true; // else to the value with which the layer came
    };
    LayerValueSlider(const Value& value, std::shared_ptr<KXLayer> layer);

    QWidget* makeView() override;
    void setLayer(std::shared_ptr<KXLayer> layer); // null: the slider shows 0 and does nothing

private:
    double percent() const;
    void showLayer();
    void valueDidChange(double percent);

    const Value m_value;
    KXWeak<KXLayer> m_layer; // a slider out of sight must not keep a photograph
    HistoryGesture m_gesture;
};
