#include "sliders/sliderAccessibility.h"

#include "sliders/KXSSliderView.h"

#include <QAccessibleWidget>

namespace {

// All numbers are those that the slider shows.
class AccessibleSlider : public QAccessibleWidget, public QAccessibleValueInterface {
public:
    explicit AccessibleSlider(KXSSliderView* slider)
        : QAccessibleWidget(slider, QAccessible::Slider)
    {
    }

    void* interface_cast(QAccessible::InterfaceType type) override
    {
        if (type == QAccessible::ValueInterface)
            return static_cast<QAccessibleValueInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    QString text(QAccessible::Text kind) const override
    {
        const QString own = QAccessibleWidget::text(kind); // given by a panel
        if (kind == QAccessible::Value)
            return slider()->valueText();
        return kind == QAccessible::Name && own.isEmpty() ? slider()->titleString() : own;
    }

    QVariant currentValue() const override { return shown(slider()->value()); }
    QVariant minimumValue() const override { return shown(slider()->minimumValue()); }
    QVariant maximumValue() const override { return shown(slider()->maximumValue()); }
    QVariant minimumStepSize() const override { return shown(slider()->keyboardStep()); }
    void setCurrentValue(const QVariant& value) override
    {
        if (slider()->isEnabled())
            slider()->changeValue(value.toDouble() / slider()->numberFormatter().multiplier);
    }

private:
    KXSSliderView* slider() const { return static_cast<KXSSliderView*>(widget()); }
    double shown(double value) const { return value * slider()->numberFormatter().multiplier; }
};

} // namespace

static QAccessibleInterface* accessibleSlider(const QString&, QObject* object)
{
    auto* slider = dynamic_cast<KXSSliderView*>(object);
    return slider ? new AccessibleSlider(slider) : nullptr;
}

void makeSlidersAccessible()
{
    static const bool once = (QAccessible::installFactory(accessibleSlider), true);
    Q_UNUSED(once);
}

void tellValueToScreenReader(KXSSliderView* slider)
{
    if (!QAccessible::isActive())
        return;
    const double shown = slider->value() * slider->numberFormatter().multiplier;
    QAccessibleValueChangeEvent change(slider, shown);
    QAccessible::updateAccessibility(&change);
}
