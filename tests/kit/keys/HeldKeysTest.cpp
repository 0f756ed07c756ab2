#include "keys/HeldKeys.h"
#include "time/KXTestClock.h"

#include <QApplication>
#include <QTest>
#include <QWidget>

#include <gtest/gtest.h>

namespace {

// Writes down what reaches it.
class KeyView : public QWidget {
public:
    QString keys;

private:
    void keyPressEvent(QKeyEvent* event) override
    {
        keys += event->isAutoRepeat() ? event->text() : event->text().toUpper();
    }
    void keyReleaseEvent(QKeyEvent*) override { keys += '.'; }
};

struct Keyboard {
    Keyboard()
    {
        view.show();
        view.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&view));
        qApp->installEventFilter(&held);
    }

    KXTestClock clock;
    HeldKeys held;
    KeyView view;
};

} // namespace

// Small letters in the steps are releases, in what is expected repeats; numbers are pauses in
// hundredths of a second.
TEST(HeldKeys, CountTheLastReleaseOnly)
{
    const struct {
        const char *what, *steps, *expected;
    } cases[] = {
        {"a held key", "AaAaAa9", "Aaa."},
        {"with pauses of the desktop", "Aa4Aa4A", "Aaa"},
        {"a key that is pressed twice", "Aa6Aa6", "A.A."},
        {"another key meanwhile", "AaBb9", "A.B."},
        {"two keys that end together", "ABab9", "AB.."},
    };
    for (const auto& [what, steps, expected] : cases) {
        Keyboard keyboard;
        for (const char step : QByteArray(steps))
            if (step >= '0' && step <= '9')
                keyboard.clock.advance((step - '0') / 100.);
            else if (step >= 'a')
                QTest::keyRelease(keyboard.view.windowHandle(), step);
            else
                QTest::keyPress(keyboard.view.windowHandle(), char(step + 'a' - 'A'));
        EXPECT_EQ(keyboard.view.keys, expected) << what;
    }
}

// Screen readers get keys first and hand them on.
TEST(HeldKeys, TakeALatePressForNoRepeat)
{
    Keyboard keyboard;
    QTest::keyRelease(keyboard.view.windowHandle(), 'a');
    QKeyEvent press(QEvent::KeyPress, Qt::Key_A, {}, "a");
    QCoreApplication::sendEvent(keyboard.view.windowHandle(), &press);
    keyboard.clock.advance(0.09);
    EXPECT_EQ(keyboard.view.keys, "A.");
}

TEST(HeldKeys, LetModifiersGoAtOnce)
{
    Keyboard keyboard;
    QTest::keyClick(keyboard.view.windowHandle(), Qt::Key_Shift);
    EXPECT_EQ(keyboard.view.keys, ".");
}
