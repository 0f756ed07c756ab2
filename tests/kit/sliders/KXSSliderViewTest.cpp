#include "sliders/KXSSliderView.h"

#include "text/KXEditableTextField.h"

#include <QAccessible>
#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

namespace {

// A slider in a window. With a knob of 8 points at its ends, a point of its track is one unit.
class SliderTest : public testing::Test {
protected:
    SliderTest()
    {
        window.resize(300, 100);
        slider->setGeometry(20, 20, 208, slider->sizeHint().height());
        slider->setTitleString("Exposure");
        slider->setMinimumValue(-100);
        slider->resize(208, slider->sizeHint().height());
        slider->highlightedCallback
            = [this](bool isHighlighted) { log += isHighlighted ? "light" : "dark"; };
        slider->sliderDidChangeValueBlock = [this](double value) {
            log += QString::number(value) + (slider->state() == 2 ? " final" : "");
        };
        slider->sliderDidEndChangingValueBlock = [this] { log += "end"; };
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    QPoint onTrack(double value) const { return {int(104 + value), slider->height() - 9}; }
    QPoint onText() const { return {200, 5}; }
    void press(QPoint place) { QTest::mousePress(slider, Qt::LeftButton, {}, place); }
    void release(QPoint place) { QTest::mouseRelease(slider, Qt::LeftButton, {}, place); }
    void moveTo(QPoint place, Qt::MouseButton held = Qt::LeftButton)
    {
        QMouseEvent move(
            QEvent::MouseMove, place, slider->mapToGlobal(place), Qt::NoButton, held, {});
        QCoreApplication::sendEvent(slider, &move);
    }
    std::string takeLog() { return std::exchange(log, {}).join(", ").toStdString(); }

    QWidget window;
    KXSSliderView* slider = new KXSSliderView(&window);
    QStringList log;
};

} // namespace

TEST_F(SliderTest, KeepsItsGripAndReportsADrag)
{
    slider->setValue(20);
    press(onTrack(23));
    EXPECT_EQ(takeLog(), "light");
    moveTo(onTrack(33));
    moveTo(onTrack(-200));
    moveTo(onTrack(43));
    release(onTrack(43));
    EXPECT_EQ(takeLog(), "30, -100, 40, 40 final, end, dark");
    EXPECT_EQ(slider->state(), 0);
}

TEST_F(SliderTest, AnswersEachGestureOnce)
{
    const struct {
        const char* what;
        std::function<void()> act;
        const char* log;
    } cases[] = {
        {"press on the track", [&] { press(onTrack(50)), release(onTrack(50)); },
            "light, 50, 50 final, end, dark"},
        {"press on the knob", [&] { press(onTrack(22)), release(onTrack(22)); }, "light, dark"},
        {"double click", [&] { QTest::mouseDClick(slider, Qt::LeftButton, {}, onTrack(20)); },
            "10 final, end"},
        {"arrow", [&] { QTest::keyClick(slider, Qt::Key_Right); }, "22 final, end"},
        {"ten steps", [&] { QTest::keyClick(slider, Qt::Key_Down, Qt::ShiftModifier); },
            "0 final, end"},
        {"first", [&] { QTest::keyClick(slider, Qt::Key_Home); }, "-100 final, end"},
        {"command", [&] { QTest::keyClick(slider, Qt::Key_Right, Qt::ControlModifier); }, ""},
        {"driven by a test", [&] { slider->dragTo(7.3); }, "light, 7.3, 7.3 final, end, dark"},
        {"set by the program", [&] { slider->setValue(30); }, ""},
        {"no change", [&] { slider->changeValue(20); }, ""},
    };
    slider->setDefaultValue(10);
    for (const auto& [what, act, expected] : cases) {
        slider->setValue(20);
        act();
        EXPECT_EQ(takeLog(), expected) << what;
        QTest::qWait(0);
    }
}

TEST_F(SliderTest, TakesATypedValue)
{
    slider->setNumberFormatter({"+0.00", 0.04});
    const struct {
        const char* typed;
        Qt::Key end;
        const char* log;
    } cases[] = {
        {"1.5", Qt::Key_Return, "37.5 final, end"},
        {"900", Qt::Key_Tab, "100 final, end"},
        {"1.5", Qt::Key_Escape, ""},
        {"+0.35", Qt::Key_Return, ""}, // as shown, so nothing is rounded
        {"", Qt::Key_Return, ""},
    };
    for (const auto& [typed, end, expected] : cases) {
        slider->setValue(8.76);
        QTest::mouseClick(slider, Qt::LeftButton, {}, onText());
        auto* field = dynamic_cast<KXEditableTextField*>(window.focusWidget());
        ASSERT_TRUE(field);
        EXPECT_EQ(field->selectedText(), "+0.35");
        QTest::keyClick(field, Qt::Key_Delete);
        QTest::keyClicks(field, typed);
        QTest::keyClick(field, end);
        EXPECT_EQ(takeLog(), expected) << typed;
    }
}

TEST_F(SliderTest, GivesTheFocusBackToTheKeyboardAfterTyping)
{
    slider->setFocus(Qt::TabFocusReason);
    QTest::keyClick(slider, Qt::Key_Return);
    QWidget* field = window.focusWidget();
    QTest::keyClicks(field, "x");
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_EQ(window.focusWidget(), field) << "no number";
    QTest::keyClick(field, Qt::Key_Backspace);
    QTest::keyClicks(field, "5");
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_TRUE(slider->hasFocus());
    EXPECT_EQ(slider->value(), 5);
}

TEST_F(SliderTest, IsMovedOnByKeysButNotByTheWheel)
{
    press(onTrack(48));
    release(onTrack(48));
    QTest::keyClick(window.windowHandle(), Qt::Key_Right);
    EXPECT_EQ(slider->value(), 50);

    QWheelEvent wheel(onTrack(0), slider->mapToGlobal(onTrack(0)), {}, {0, 120}, {}, {},
        Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(slider, &wheel);
    EXPECT_FALSE(wheel.isAccepted());
    EXPECT_EQ(slider->value(), 50);
}

TEST_F(SliderTest, LetsGoWhenNoReleaseWillCome)
{
    const struct {
        const char* what;
        std::function<void()> interrupt;
    } cases[] = {
        {"hidden", [&] { slider->hide(); }},
        {"disabled", [&] { slider->setEnabled(false); }},
        {"release lost", [&] { moveTo(onTrack(0), Qt::NoButton); }},
    };
    for (const auto& [what, interrupt] : cases) {
        press(onTrack(50));
        takeLog();
        interrupt();
        QTest::qWait(20);
        EXPECT_EQ(takeLog(), "50 final, end, dark") << what;
        slider->setEnabled(true);
        slider->show();
        slider->setValue(0);
    }
}

TEST_F(SliderTest, MayEndInEachOfItsBlocks)
{
    for (int last = 1; last <= 5; ++last) {
        auto* shortLived = new KXSSliderView(&window);
        int calls = 0;
        const auto count = [&] {
            if (++calls == last)
                delete shortLived;
        };
        shortLived->highlightedCallback = [&](bool) { count(); };
        shortLived->sliderDidChangeValueBlock = [&](double) { count(); };
        shortLived->sliderDidEndChangingValueBlock = count;
        shortLived->dragTo(50);
        EXPECT_EQ(calls, last);
    }
}

TEST_F(SliderTest, PlacesItsKnob)
{
    const auto kelvin = [](double value, bool reverse) {
        return reverse ? (value - 5000) / 40 : value * 40 + 5000;
    };
    const struct {
        const char* what;
        double minimum, maximum, value;
        std::function<double(double, bool)> mapper;
        double expected, read;
    } cases[] = {
        {"in the middle", 0, 50, 25, {}, 0, 25},
        {"beyond the end", 0, 50, 80, {}, 98, 50},
        {"empty range", 3, 3, 3, {}, -98, 3},
        {"mapped", 1000, 90000, 7000, kelvin, 50, 7000},
        {"no number", 0, 50, std::nan(""), {}, -98, 0},
    };
    for (const auto& [what, minimum, maximum, value, mapper, expected, read] : cases) {
        slider->setValue(value); // before its range
        slider->setMinimumValue(minimum);
        slider->setMaximumValue(maximum);
        slider->valueMapper = mapper;
        EXPECT_NEAR(slider->knobRect().center().x(), onTrack(expected).x(), 1) << what;
        EXPECT_EQ(slider->value(), read) << what;
    }
    slider->valueMapper = kelvin;
    slider->setMaximumValue(90000);
    press(onTrack(75));
    EXPECT_EQ(slider->value(), 8000);
}

TEST_F(SliderTest, SpeaksToScreenReadersInTheNumbersShown)
{
    slider->setNumberFormatter({"+0.00", 0.04});
    slider->setValue(8.75);
    QAccessibleInterface* accessible = QAccessible::queryAccessibleInterface(slider);
    EXPECT_EQ(accessible->role(), QAccessible::Slider);
    EXPECT_EQ(accessible->text(QAccessible::Name), "Exposure");
    EXPECT_EQ(accessible->text(QAccessible::Value), "+0.35");
    QAccessibleValueInterface* value = accessible->valueInterface();
    EXPECT_EQ(value->minimumValue(), -4);
    EXPECT_EQ(value->maximumValue(), 4);
    value->setCurrentValue(1);
    EXPECT_EQ(value->currentValue(), 1);
    EXPECT_EQ(takeLog(), "25 final, end");
}
