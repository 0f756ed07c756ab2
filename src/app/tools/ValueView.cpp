#include "tools/ValueView.h"

#include "document/RWCommon.h"
#include "popovers/KXSuperPopoverController.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "theme/theme.h"

#include <QHBoxLayout>

ValueView::ValueView(
    const char* title, const SliderValues& values, const char* suffix, const QString& toolTip)
    : label(new KXFineTuneTextField)
    , button(new KXButton)
    , m_values(values)
    , m_suffix(suffix)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(label);
    row->addWidget(button);

    const QString name = title; // for tests
    label->setObjectName(name.toLower() + "Label");
    button->setObjectName("btn" + name);

    label->setFont(kitFont());
    label->setText(localized(title));
    label->setToolTip(toolTip);
    label->valueDidChangeHandler = [this](double delta) { drag(delta); };
    label->valueDidEndChangingHandler = [this] { endChanging(); };
    m_popovers.add(kKXSuperPopoverDidShow, {}, [this] { label->setCustomCursorEnabled(false); });
    m_popovers.add(kKXSuperPopoverDidClose, {}, [this] { label->setCustomCursorEnabled(true); });

    button->setFlat(true);
    button->setCheckable(true);
    button->setToolTip(toolTip);
    button->setText(text(std::abs(values.min) >= values.max ? values.min : values.max));
    button->setFixedWidth(button->sizeHint().width()); // nothing moves when the number changes
    connect(button, &QAbstractButton::clicked, this, [this] { openSlider(); });
}

QString ValueView::text(double shown) const
{
    return QString::number(std::round(shown) + 0.) + m_suffix; // no -0
}

void ValueView::showValue()
{
    const double shown = shownValue();
    button->setText(text(shown));
    if (const auto slider = m_slider.lock())
        slider->updateSliderValue(shown);
}

void ValueView::openSlider()
{
    const auto slider = RWCommon::createAndPresentSingleSliderPopover(button,
        {.values = m_values,
            .initialValue = shownValue(),
            .valueDidChangeBlock = m_guard([this](double shown) { change(shown); }),
            .valueDidEndChangingBlock = m_guard([this] { endChanging(); })});
    didOpen(*slider);
    m_slider = slider;
}
