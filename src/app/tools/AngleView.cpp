#include "tools/AngleView.h"

#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "theme/theme.h"

#include <QHBoxLayout>

static constexpr double smallStep = 0.1; // degrees
static const KXNumberFormatter angleFormatter{.format = "0.00"};
static QString withDegree(const QString& number) { return number + "°"; }

namespace {

class AngleSlider : public KXSSliderView {
protected:
    QString validateStringValue(const QString& text) const override { return withDegree(text); }
};

} // namespace

AngleView::AngleView(double largestAngle)
    : angleFineTuneTextField(new KXFineTuneTextField)
    , angleSlider(new AngleSlider)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(theme().spacing);
    row->addWidget(angleFineTuneTextField);
    row->addWidget(angleSlider, 1);
    row->addStretch();

    angleFineTuneTextField->setObjectName("angleFineTuneTextField");
    angleFineTuneTextField->setText(localized("Angle"));
    angleFineTuneTextField->setToolTip(localized("Drag to turn the picture a little"));
    angleFineTuneTextField->valueDidChangeHandler
        = [this](double way) { didChange(angleSlider->value() + smallStep * way, true); };
    angleFineTuneTextField->valueDidEndChangingHandler = [this] { didEndChanging(); };

    angleSlider->setObjectName("angleSlider");
    angleSlider->setAccessibleName(localized("Angle"));
    angleSlider->setMinimumValue(-largestAngle);
    angleSlider->setMaximumValue(largestAngle);
    angleSlider->setNumberFormatter(angleFormatter);
    angleSlider->setKeyboardStep(smallStep);
    angleSlider->setMinimumWidth(130);
    angleSlider->setMaximumWidth(320);
    angleSlider->sliderDidChangeValueBlock = [this](double degrees) {
        didChange(degrees, angleSlider->state() == KXSSliderView::Moving);
    };
    angleSlider->sliderDidEndChangingValueBlock = [this] { didEndChanging(); };
}

void AngleView::showAngle(double degrees) { angleSlider->setValue(degrees); }

QString AngleView::textOfAngle(double degrees)
{
    return withDegree(angleFormatter.textOf(degrees));
}
