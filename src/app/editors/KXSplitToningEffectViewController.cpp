#include "editors/KXSplitToningEffectViewController.h"

#include "editors/KXFiltersVCFactory.h"
#include "theme/theme.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXSplitToningEffectViewController>(
        {"VQRLSplitToningEffect"});

// ---- the view

QWidget* KXSplitToningEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(2);
    addContainer(rows, "Amount");
    highlightsColorView = addTone(rows, "Highlights");
    shadowsColorView = addTone(rows, "Shadows");
    addContainer(rows, "Balance");
    return view;
}

KXAbstractBackgroundView* KXSplitToningEffectViewController::addTone(
    QVBoxLayout* rows, const QString& tone)
{
    auto* columns = new QHBoxLayout;
    columns->setSpacing(theme().margin);
    rows->addLayout(columns);
    auto* sliders = new QVBoxLayout;
    sliders->setSpacing(2);
    columns->addLayout(sliders, 1);
    addContainer(sliders, tone + "Hue");
    addContainer(sliders, tone + "Saturation");

    auto* swatch = new KXAbstractBackgroundView;
    swatch->setObjectName(tone.toLower() + "ColorView");
    swatch->setCornerRadius(theme().cornerRadius);
    swatch->setFixedSize(32, 32);
    columns->addWidget(swatch);
    return swatch;
}

// ---- colors

void KXSplitToningEffectViewController::updateUI()
{
    updateTone("Highlights", *highlightsColorView);
    updateTone("Shadows", *shadowsColorView);
}

void KXSplitToningEffectViewController::updateTone(
    const QString& tone, KXAbstractBackgroundView& swatch)
{
    const auto share = [&](const char* name) {
        const auto parameter = paramDict().value(tone + name);
        return parameter ? float(parameter->value() / parameter->maxValue()) : 0;
    };
    const float hue = share("Hue"), saturation = share("Saturation");
    swatch.setBackgroundColor(QColor::fromHsvF(hue, saturation, 0.9f * saturation + 0.1f));
    if (KXSSliderView* slider = sliderOf(tone + "Saturation"))
        slider->setGradientColors({QColor(28, 28, 28), QColor::fromHsvF(hue, 1, 1)});
}
