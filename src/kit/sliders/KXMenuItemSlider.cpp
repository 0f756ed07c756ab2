/*
 * Puts a slider into a menu row and keeps it in step with the item's public fields. Each time the
 * menu shows, refresh() lets the owner set sliderValue and then copies range, format and value
 * into the slider. A change by the user comes back through sliderDidChange(), which stores it
 * before it reports to the owner. An event filter on the menu brings both the showing and the keys
 * here.
 */
#include "sliders/KXMenuItemSlider.h"

#include "menus/KXSuperMenu.h"
#include "sliders/KXSSliderView.h"

#include <QCoreApplication>
#include <QHBoxLayout>
#include <QKeyEvent>

KXMenuItemSlider::KXMenuItemSlider(const QString& title)
    : KXAppStyleMenuItem(title)
{
    makeView = [this] { return makeRow(); };
    itemEntered = [this](bool isEntered) {
        if (m_slider)
            m_slider->setHighlighted(isEntered);
    };
    // The text or the enabled state may change while the row exists. Without a row m_slider is
    // null, and makeRow() reads both afresh.
    connect(this, &QAction::changed, this, [this] {
        if (!m_slider)
            return;
        m_slider->setTitleString(text());
        m_slider->setEnabled(isEnabled());
    });
}

QWidget* KXMenuItemSlider::makeRow()
{
    parentMenu()->installEventFilter(this);
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins(10, 4, 10, 4); // aligned with a menu's headings and keys
    m_slider = new KXSSliderView;
    m_slider->setObjectName("slider");
    m_slider->setTitleString(text());
    if (toolTip() != text()) // which it is without one of its own
        m_slider->setToolTip(toolTip());
    m_slider->setEnabled(isEnabled());
    m_slider->sliderDidChangeValueBlock = [this](double value) { sliderDidChange(value); };
    m_slider->sliderDidEndChangingValueBlock = [this] {
        if (const auto report = didEndChangingBlock)
            report();
    };
    columns->addWidget(m_slider);
    return row;
}

bool KXMenuItemSlider::eventFilter(QObject* menu, QEvent* event)
{
    if (menu != parentMenu() || !m_slider)
        return false;
    if (event->type() == QEvent::Show)
        refresh();
    // Show is only watched and goes on to the menu, but a key the slider took must stop here, or
    // the menu would act on it too.
    return event->type() == QEvent::KeyPress && takesKey(static_cast<QKeyEvent*>(event));
}

// The menu keeps the keyboard, so it hands on what moves the highlighted slider.
bool KXMenuItemSlider::takesKey(QKeyEvent* event)
{
    // Up and Down are left out, so they stay with the menu.
    static const QList<int> ofSlider{Qt::Key_Left, Qt::Key_Right, Qt::Key_Home, Qt::Key_End,
        Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Return, Qt::Key_Enter};
    if (parentMenu()->activeAction() != this || !ofSlider.contains(event->key()))
        return false;
    QCoreApplication::sendEvent(m_slider, event);
    return true;
}

void KXMenuItemSlider::refresh()
{
    // Runs first, because it may set the fields that are read below.
    if (const auto update = updateValueBlock)
        update();
    m_slider->setNumberFormatter(numberFormatter);
    m_slider->setMinimumValue(sliderParam.min);
    m_slider->setMaximumValue(sliderParam.max);
    m_slider->setDefaultValue(sliderParam.def);
    m_slider->setFillFromValue(sliderParam.min);
    m_slider->setValue(sliderValue);
}

void KXMenuItemSlider::sliderDidChange(double value)
{
    sliderValue = value;
    // The report may end this item and m_slider with it, so only locals are used after it.
    const QPointer<KXSSliderView> slider = m_slider;
    const auto report = didChangeBlock; // a copy: the receiver may end this item
    const auto cursor = report ? report(value) : std::nullopt;
    if (cursor && slider)
        slider->setSlidingCursor(*cursor);
}
