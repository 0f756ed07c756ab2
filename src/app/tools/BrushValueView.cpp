#include "tools/BrushValueView.h"

#include "commands/KXUIValidator.h"
#include "document/RWCommon.h"
#include "menus/keyText.h"
#include "popovers/KXSuperPopoverController.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "theme/theme.h"

#include <QHBoxLayout>

static QString toolTipOf(const BrushValue& value)
{
    const QString title = localized(value.title);
    const QString less = textOfKey(KXUIValidator::keyEquivalentMark(value.less));
    const QString more = textOfKey(KXUIValidator::keyEquivalentMark(value.more));
    return more.isEmpty() ? title : QString("%1 (%2, %3)").arg(title, less, more);
}

static QString textOf(const BrushValue& value, double shown)
{
    return QString::number(std::round(shown)) + value.suffix;
}

BrushValueView::BrushValueView(const BrushValue& value, KXBaseSettings& brush)
    : label(new KXFineTuneTextField)
    , button(new KXButton)
    , m_value(value)
    , m_brush(brush)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(label);
    row->addWidget(button);

    const QString name = value.title; // for tests
    label->setObjectName(name.toLower() + "Label");
    button->setObjectName("btn" + name);

    label->setFont(kitFont());
    label->setText(localized(value.title));
    label->setToolTip(toolTipOf(value));
    label->valueDidChangeHandler = [this](double delta) { drag(delta); };
    label->valueDidEndChangingHandler = [this] { label->setCustomCursor(Qt::SizeHorCursor); };
    m_popovers.add(kKXSuperPopoverDidShow, {}, [this] { label->setCustomCursorEnabled(false); });
    m_popovers.add(kKXSuperPopoverDidClose, {}, [this] { label->setCustomCursorEnabled(true); });

    button->setFlat(true);
    button->setCheckable(true);
    button->setToolTip(toolTipOf(value));
    button->setText(textOf(value, value.values.max));
    button->setFixedWidth(button->sizeHint().width()); // nothing moves when the number changes
    connect(button, &QAbstractButton::clicked, this, [this] { openSlider(); });
    showValue();
}

void BrushValueView::showValue()
{
    const double shown = m_value.shownOf(m_brush);
    button->setText(textOf(m_value, shown));
    if (const auto slider = m_slider.lock())
        slider->updateSliderValue(shown);
}

void BrushValueView::drag(double delta)
{
    (m_brush.*m_value.set)((m_brush.*m_value.get)() + delta);
    label->setCustomCursor(m_brush.currentBrushCursorInAdjustMode(true));
}

void BrushValueView::openSlider()
{
    const auto slider = RWCommon::createAndPresentSingleSliderPopover(button,
        {.values = m_value.values,
            .initialValue = m_value.shownOf(m_brush),
            .valueDidChangeBlock
            = m_guard([this](double shown) { m_value.change(m_brush, shown); })});
    slider->cursorUpdateBlock
        = [&brush = m_brush] { return brush.currentBrushCursorInAdjustMode(true); };
    m_slider = slider;
}
