/*
 * Draws a title, a number and a track, and turns mouse, keys and typed numbers into changes of one
 * value. Limits and values are stored as given and clamped on reading; places on the track are
 * fractions, which SliderTrack turns into pixels. Changes by the user go through change(), which
 * stores and then reports. A drag puts take() before it and letGo() after it, while a key or a
 * typed number comes through changeValue(). A receiver may delete the slider during a report, so
 * what follows a report first checks a QPointer.
 */
#include "sliders/KXSSliderView.h"

#include "resources/KXSLocalization.h"
#include "sliders/numberField.h"
#include "sliders/sliderAccessibility.h"
#include "text/KXEditableTextField.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QKeyEvent>
#include <QPainter>

static constexpr int kTrackHeight = 16, kGap = 8;

// A copy of the block, because the receiver may replace it or end the slider.
template <class... Arguments>
static void call(const std::function<void(Arguments...)> block, Arguments... arguments)
{
    if (block)
        block(arguments...);
}

KXSSliderView::KXSSliderView(QWidget* parent)
    : QWidget(parent)
    , m_titleFont(kitFont())
    , m_valueFont(kitFont())
{
    makeSlidersAccessible();
    setFocusPolicy(Qt::StrongFocus); // after a click, too, keys move it on
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void KXSSliderView::setTitleString(const QString& title)
{
    store(m_title, localized(title));
    updateGeometry();
}

void KXSSliderView::setTitleFont(const QFont& font)
{
    store(m_titleFont, font);
    updateGeometry();
}

void KXSSliderView::setValueFont(const QFont& font)
{
    store(m_valueFont, font);
    updateGeometry();
}

void KXSSliderView::setValue(double value)
{
    // Without this an unchanged value would be announced to a screen reader again. The comparison
    // is with the stored value, not the clamped one.
    if (value == m_value)
        return;
    store(m_value, value);
    tellValueToScreenReader(this);
}

double KXSSliderView::keyboardStep() const
{
    // Until a step is set it follows the range: 0 to 100 gives 1, 0 to 1 gives 0.01.
    return m_keyboardStep.value_or((m_maximumValue - m_minimumValue) / 100);
}

void KXSSliderView::setKeyboardStep(double step) { m_keyboardStep = step; }

void KXSSliderView::setSlidingCursor(const QCursor& cursor)
{
    m_slidingCursor = cursor;
    // Outside a drag the cursor is only kept, and take() applies it when the next drag begins.
    if (m_grip)
        setCursor(cursor);
}

// Values and places

double KXSSliderView::inRange(double value) const
{
    // std::max returns its first argument when the comparison fails, so a NaN becomes the minimum.
    // The minimum also wins when the limits are crossed: with 10 and 5, a 7 gives 10.
    return std::max(m_minimumValue, std::min(value, m_maximumValue)); // in this order no NaN passes
}

double KXSSliderView::fractionOf(double value) const
{
    // An empty or crossed range would divide by zero or run backwards, so its knob rests at the
    // left.
    if (m_maximumValue <= m_minimumValue)
        return 0;
    // The mapper, asked in reverse, answers with a place from -100 to 100; a place of 0 becomes
    // 0.5, the middle.
    const double fraction = valueMapper
        ? (valueMapper(value, true) + 100) / 200
        : (value - m_minimumValue) / (m_maximumValue - m_minimumValue);
    return std::max(0.0, std::min(fraction, 1.0));
}

// The way back from fractionOf(): 0.75 is place 50 for the mapper, or 75 in an even range of 0 to
// 100. The fraction is clamped first because a drag may run past the ends.
double KXSSliderView::valueAt(double fraction) const
{
    const double inside = std::clamp(fraction, 0.0, 1.0);
    return inRange(valueMapper ? valueMapper(inside * 200 - 100, false)
                               : m_minimumValue + inside * (m_maximumValue - m_minimumValue));
}

// The default value has a pixel of its own, so that the hand finds back to it.
double KXSSliderView::valueUnder(double x) const
{
    const SliderTrack bar = track();
    // If 100 pixels stand for 0 to 1000, each is worth 10 and a default of 333 would be stepped
    // over. Half a pixel to either side of its place gives exactly 333.
    const bool isOnDefault = std::abs(x - bar.xOf(fractionOf(defaultValue()))) <= 0.5;
    return isOnDefault ? defaultValue() : valueAt(bar.fractionAt(x));
}

QString KXSSliderView::valueText() const { return m_formatter.textOf(value()); }

QString KXSSliderView::shownText() const
{
    const bool isHidden = m_hidesValueWhenDefault && value() == defaultValue();
    return isHidden ? QString() : validateStringValue(valueText());
}

// Layout

QSize KXSSliderView::sizeHint() const { return {180, minimumSizeHint().height()}; }

QSize KXSSliderView::minimumSizeHint() const
{
    const int text
        = std::max(QFontMetrics(m_titleFont).height(), QFontMetrics(m_valueFont).height()) + 2;
    return {60, m_title.isEmpty() ? std::max(text, kTrackHeight) : text + kTrackHeight};
}

QRect KXSSliderView::textRow() const
{
    return m_title.isEmpty() ? rect() : rect().adjusted(0, 0, 0, -kTrackHeight);
}

// As wide as the longest number, so that the track keeps its length. A click here edits the value.
QRect KXSSliderView::valueRect() const
{
    const QFontMetrics metrics(m_valueFont);
    // Both ends are measured because the minimum may be the longer text, as in -100 to 50.
    const int width = std::max({24, metrics.horizontalAdvance(m_formatter.textOf(m_minimumValue)),
        metrics.horizontalAdvance(m_formatter.textOf(m_maximumValue))});
    QRect place = textRow();
    place.setLeft(place.right() - width);
    return place;
}

// With room for the frame around a typed value.
QRect KXSSliderView::fieldRect() const { return valueRect().adjusted(-24, 0, 0, 0); }

SliderTrack KXSSliderView::track() const
{
    const bool isColored = !m_gradientColors.isEmpty();
    const QRect area = m_title.isEmpty() ? rect().adjusted(0, 0, -valueRect().width() - kGap, 0)
                                         : rect().adjusted(0, textRow().height(), 0, 0);
    // Built from the present state on each call, so that painting and hit testing work with the
    // same places.
    return {
        .area = area,
        .colors = m_gradientColors,
        .locations = m_gradientLocations,
        .knob = fractionOf(value()),
        .fillFrom = fractionOf(inRange(m_fillFromValue.value_or(m_defaultValue))),
        .isKnobCalm = m_showsKnobOnMouseOver && !isColored,
        .attention = isEnabled() ? m_attention : 0,
        .isEnabled = isEnabled(),
        .hasFocus = showsFocus(this),
    };
}

QRect KXSSliderView::knobRect() const { return track().knobRect().toAlignedRect(); }

void KXSSliderView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    track().paint(painter);

    QString text = shownText();
    text.replace('-', QChar(0x2212)); // a minus as wide as the plus
    painter.setFont(m_valueFont);
    painter.setPen(!isEnabled() ? theme().disabledText
            : m_attention > 0.5 ? theme().text
                                : theme().secondaryText);
    painter.drawText(textRow(), Qt::AlignRight | Qt::AlignVCenter, text);

    const QFontMetrics metrics(m_titleFont);
    // Room for the number is kept even while it is hidden, so the title is not cut differently
    // when it appears.
    const int room = textRow().width() - valueRect().width() - kGap;
    painter.setFont(m_titleFont);
    painter.setPen(isEnabled() ? theme().text : theme().disabledText);
    painter.drawText(textRow(), Qt::AlignLeft | Qt::AlignVCenter,
        metrics.elidedText(m_title, Qt::ElideRight, room));
}

// Changes by the user. Each function below answers false when a receiver has ended the slider.

void KXSSliderView::sliderDidChangeValue(double value) { call(sliderDidChangeValueBlock, value); }

bool KXSSliderView::change(double value, State state)
{
    const QPointer<KXSSliderView> self(this);
    // Set before the report, so that a receiver can tell a step of a drag from the final value by
    // state().
    m_state = state;
    setValue(inRange(value));
    sliderDidChangeValue(this->value());
    return self;
}

bool KXSSliderView::endChange()
{
    const QPointer<KXSSliderView> self(this);
    call(sliderDidEndChangingValueBlock);
    // The state stays Final while the end block runs and returns to rest only afterwards.
    if (self)
        m_state = AtRest;
    return self;
}

void KXSSliderView::changeValue(double value)
{
    // A key that changes nothing, such as End at the maximum, reports neither a change nor an end.
    if (inRange(value) != this->value() && change(value, Final))
        endChange();
}

bool KXSSliderView::take(double grip)
{
    const QPointer<KXSSliderView> self(this);
    m_grip = grip;
    if (m_slidingCursor)
        setCursor(*m_slidingCursor);
    call(highlightedCallback, true);
    return self;
}

void KXSSliderView::letGo()
{
    if (!m_grip)
        return;
    // Cleared before any block runs, so that a call of letGo() from inside one returns at once.
    m_grip.reset();
    unsetCursor();
    // A knob that was pressed but not moved is still AtRest, so only the highlight ends. After a
    // real drag the last value is reported once more as Final, then the end.
    if (m_state == Moving && !(change(value(), Final) && endChange()))
        return;
    call(highlightedCallback, false);
}

// Ends a drag whose release won't come. Later, because the owner may be about to end.
void KXSSliderView::letGoSoon()
{
    if (m_grip)
        m_letGo.start(0, [this] { letGo(); });
}

void KXSSliderView::dragTo(double value)
{
    // Each step runs only if the slider has outlived the one before.
    if (take(0) && change(value, Moving))
        letGo();
}

void KXSSliderView::editValue()
{
    if (m_field && m_field->isEditing())
        return;
    // The typed number goes through changeValue(), so it is clamped and reported like a key's
    // change.
    m_field = typeNumber(
        this, fieldRect(), value(), m_formatter, [this](double typed) { changeValue(typed); });
    m_field->setFont(m_valueFont);
}

void KXSSliderView::endChanging()
{
    const QPointer<KXSSliderView> self(this);
    if (m_field)
        m_field->setEditingEnabled(false);
    // Closing the field may set off blocks that delete the slider, so this is checked before the
    // drag is let go.
    if (self)
        letGo();
}

// Events

void KXSSliderView::mousePressEvent(QMouseEvent* event)
{
    // A press of another button stays unaccepted, so that it can go on to the parent.
    event->setAccepted(event->button() == Qt::LeftButton);
    const QPointer<KXSSliderView> self(this);
    if (event->button() != Qt::LeftButton || !endTyping(window()) || !self)
        return;

    // Read only now, since ending the typing may have changed the value and moved the knob.
    const SliderTrack bar = track();
    if (valueRect().contains(event->pos()))
        return editValue();
    if (!bar.area.contains(event->position()))
        return;

    const double x = event->position().x();
    // The middle of the area stands in for the pointer's height, so only the horizontal distance
    // decides whether the knob was hit.
    const bool isOnKnob = bar.knobRect().contains({x, bar.area.center().y()});
    // A held knob keeps its distance to the pointer: with the knob at 50, a press at 53 gives a
    // grip of 3, and moving to 63 brings it to 60. A press beside it brings the knob to the
    // pointer at once.
    if (take(isOnKnob ? x - bar.xOf(bar.knob) : 0) && !isOnKnob)
        change(valueUnder(x), Moving);
}

void KXSSliderView::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_grip) {
        setCursor(valueRect().contains(event->pos()) ? Qt::IBeamCursor : Qt::ArrowCursor);
        return event->ignore(); // a menu follows the pointer too
    }
    if (!(event->buttons() & Qt::LeftButton))
        return letGo(); // a dialog has taken the release
    const double newValue = valueUnder(event->position().x() - *m_grip);
    if (newValue != value())
        change(newValue, Moving);
}

void KXSSliderView::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        letGo();
}

void KXSSliderView::mouseDoubleClickEvent(QMouseEvent* event)
{
    // Qt sends this in place of the second press, so no grip is taken and the release that follows
    // does nothing.
    if (event->button() == Qt::LeftButton)
        changeValue(m_defaultValue);
}

static bool isPlain(const QKeyEvent& key)
{
    // The keypad flag is let through because macOS sets it for the arrow keys.
    return !(key.modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier));
}

// The keys that move it are not for the window's commands.
bool KXSSliderView::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride) {
        const auto* key = static_cast<QKeyEvent*>(event);
        // Accepting the override makes Qt deliver the key as a normal press instead of running a
        // shortcut.
        event->setAccepted(isPlain(*key) && key->key() >= Qt::Key_Home
            && key->key() <= Qt::Key_PageDown); // the arrows lie between them
    }
    return QWidget::event(event);
}

void KXSSliderView::keyPressEvent(QKeyEvent* event)
{
    const double step = keyboardStep() * (event->modifiers() & Qt::ShiftModifier ? 10 : 1);
    // With Ctrl, Alt or Meta the key counts as 0, which matches no case and so goes to QWidget.
    switch (isPlain(*event) ? event->key() : 0) {
    case Qt::Key_Left:
    case Qt::Key_Down:
        return changeValue(value() - step);
    case Qt::Key_Right:
    case Qt::Key_Up:
        return changeValue(value() + step);
    case Qt::Key_PageDown:
        // The page keys move ten steps with or without Shift.
        return changeValue(value() - keyboardStep() * 10);
    case Qt::Key_PageUp:
        return changeValue(value() + keyboardStep() * 10);
    case Qt::Key_Home:
        return changeValue(m_minimumValue);
    case Qt::Key_End:
        return changeValue(m_maximumValue);
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return editValue();
    default:
        QWidget::keyPressEvent(event);
    }
}

void KXSSliderView::setHighlighted(bool isHighlighted)
{
    // Starts from the present attention, so that a pointer leaving halfway through the change
    // causes no jump.
    m_attentionChange.start(0.12, [this, from = m_attention, to = double(isHighlighted)](double t) {
        m_attention = from + (to - from) * t;
        update();
    });
}

void KXSSliderView::enterEvent(QEnterEvent*) { setHighlighted(true); }

void KXSSliderView::leaveEvent(QEvent*) { setHighlighted(false); }

void KXSSliderView::hideEvent(QHideEvent*) { letGoSoon(); }

void KXSSliderView::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::EnabledChange && !isEnabled())
        letGoSoon();
    QWidget::changeEvent(event);
}

void KXSSliderView::resizeEvent(QResizeEvent*)
{
    // The field lies outside any layout here, so an open one has to be moved along by hand.
    if (m_field)
        m_field->setGeometry(fieldRect());
}
