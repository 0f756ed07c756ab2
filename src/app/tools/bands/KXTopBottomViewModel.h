#pragma once

#include "document/KXDocument.h"
#include "effects/HistoryGesture.h"
#include "sliders/SliderValues.h"

// The band of the filter in use, where its upper half goes over into the lower one. The controls on
// the canvas and in the option strip have one each; both follow the filter's values.
class KXTopBottomViewModel {
public:
    struct Value {
        const char* title;
        const char* identifier; // of the parameter
        SliderValues values;
        const char* suffix;
    };
    static constexpr Value rotation{"Rotation", "Rotation", {-180, 180, 0}, "°"};
    static constexpr Value horizontalShift{"Shift", "HorizontalShift", {0, 100, 50}, ""};
    static constexpr Value verticalShift{
        "Height", "VerticalShift", {0, 100, 50}, ""}; // from the top
    static constexpr Value blend{"Blend", "Blend", {0, 200, 25}, ""}; // percent of the height

    explicit KXTopBottomViewModel(const std::shared_ptr<KXDocument>& document);

    std::function<void()> didChange; // by whatever it was

    QString title() const; // of the filter
    std::shared_ptr<KXLayer> filter() const; // null once it has ended
    double get(const Value& value) const;

    // All changes until the end are one step.
    void set(const QList<std::pair<const Value&, double>>& values, const QString& stepName);
    void endChanging() { m_gesture.end(); }

private:
    const KXWeak<KXImageEffect> m_effect;
    HistoryGesture m_gesture;
    KXObservers m_observers;
};
