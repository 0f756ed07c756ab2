#pragma once

#include "animation/KXAnimation.h"
#include "sliders/KXNumberFormatter.h"
#include "sliders/SliderTrack.h"
#include "time/KXDelayedCall.h"

#include <QCursor>
#include <QPointer>
#include <QWidget>

#include <functional>

class KXEditableTextField;

// A number to drag, to type or to move by keys: its title and its text, the track below. Without a
// title all stands in one row.
class KXSSliderView : public QWidget {
public:
    explicit KXSSliderView(QWidget* parent = nullptr);

    QString titleString() const { return m_title; }
    void setTitleString(const QString& title); // localized here
    void setTitleFont(const QFont& font);
    void setValueFont(const QFont& font);

    // Setting never calls a block. What lies outside the range counts as its nearest end, so that
    // range and values can be set in any order.
    double minimumValue() const { return m_minimumValue; }
    double maximumValue() const { return m_maximumValue; }
    double defaultValue() const { return inRange(m_defaultValue); }
    double value() const { return inRange(m_value); }
    void setMinimumValue(double value) { store(m_minimumValue, value); }
    void setMaximumValue(double value) { store(m_maximumValue, value); }
    void setDefaultValue(double value) { store(m_defaultValue, value); }
    void setValue(double value);

    KXNumberFormatter numberFormatter() const { return m_formatter; }
    void setNumberFormatter(const KXNumberFormatter& formatter) { store(m_formatter, formatter); }
    void setHideValueWhenDefault(bool hides) { store(m_hidesValueWhenDefault, hides); }
    // Places on the track from -100 to 100 to values, or back when reversed. None: evenly spread.
    std::function<double(double value, bool reverse)> valueMapper;

    // The track is lit from here to the value. None: from the default value.
    void setFillFromValue(std::optional<double> value) { store(m_fillFromValue, value); }
    // On: small until the pointer comes. Off: always large.
    void setShowsKnobOnMouseOver(bool shows) { store(m_showsKnobOnMouseOver, shows); }
    // A track of colors is never lit, and its knob always large. Locations go from 0 to 1; without
    // them the colors are evenly spread.
    void setGradientColors(const QList<QColor>& colors) { store(m_gradientColors, colors); }
    void setGradientLocations(const QList<double>& places) { store(m_gradientLocations, places); }

    double keyboardStep() const; // at first a hundredth of the range
    void setKeyboardStep(double step);
    void setSlidingCursor(const QCursor& cursor); // while dragging

    // A drag: highlighted, a change for each step, one more on release, end, not highlighted. A
    // key, a typed value and the double click that brings the default back: one change, then end.
    std::function<void(bool isHighlighted)> highlightedCallback;
    std::function<void(double value)> sliderDidChangeValueBlock;
    std::function<void()> sliderDidEndChangingValueBlock;
    enum State { AtRest, Moving, Final };
    State state() const { return m_state; }

    void setHighlighted(bool isHighlighted); // brighter, as under the pointer
    QRect knobRect() const;
    QString valueText() const; // also when it is hidden
    QString shownText() const; // empty when it is hidden
    void changeValue(double value); // as the user does by a key
    void editValue(); // begins typing it, as a click on its text does
    void endChanging(); // a drag or the typing, as a press elsewhere does
    void dragTo(double value); // (tests) press, one step, release

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    virtual QString validateStringValue(const QString& text) const { return text; } // to be shown
    virtual void sliderDidChangeValue(double value); // by the user; calls the change block

    void changeEvent(QEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    bool event(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    template <class T> void store(T& member, const T& value)
    {
        member = value;
        update();
    }

    double inRange(double value) const;
    double fractionOf(double value) const;
    double valueAt(double fraction) const;
    double valueUnder(double x) const;

    QRect textRow() const;
    QRect valueRect() const;
    QRect fieldRect() const;
    SliderTrack track() const;

    bool change(double value, State state);
    bool endChange();
    bool take(double grip);
    void letGo();
    void letGoSoon();

    QString m_title;
    QFont m_titleFont, m_valueFont;
    double m_minimumValue = 0, m_maximumValue = 100, m_defaultValue = 0, m_value = 0;
    KXNumberFormatter m_formatter;
    bool m_hidesValueWhenDefault = false;
    std::optional<double> m_fillFromValue, m_keyboardStep;
    bool m_showsKnobOnMouseOver = true;
    QList<QColor> m_gradientColors;
    QList<double> m_gradientLocations;
    std::optional<QCursor> m_slidingCursor;

    State m_state = AtRest;
    std::optional<double> m_grip; // from the middle of the knob to the pointer that holds it
    double m_attention = 0; // 1 when highlighted
    KXAnimation m_attentionChange;
    KXDelayedCall m_letGo;
    QPointer<KXEditableTextField> m_field; // while the value is typed
};
