#include "keys/dialogKeys.h"

#include "wait.h"

#include <QDialog>
#include <QTest>
#include <QWindow>

#include <gtest/gtest.h>

static bool hasKeys(const QWidget& window)
{
    return QGuiApplication::focusWindow() == window.windowHandle();
}

static void giveKeys(QWidget& window)
{
    const auto hasThem = [&] {
        window.activateWindow(); // again, as it may have been too early
        return hasKeys(window);
    };
    EXPECT_TRUE(QTest::qWaitFor(hasThem));
}

TEST(DialogKeys, ComeBackFromWindowsThatAreBlocked)
{
    returnKeysToDialogs();
    QWidget window, other;
    QDialog dialog(&window), question(&dialog), colors(&question);
    window.show();
    other.show();
    dialog.open();
    question.open();
    colors.show();
    for (QWidget* shown : {&window, &other, static_cast<QWidget*>(&dialog)})
        ASSERT_TRUE(QTest::qWaitForWindowExposed(shown));

    const struct {
        const char* what;
        QWidget &clicked, &expected;
    } cases[] = {
        {"the window behind", window, question},
        {"an earlier dialog", dialog, question},
        {"what the dialog opened itself", colors, colors},
        {"a window that isn't blocked", other, other},
    };
    for (const auto& [what, clicked, expected] : cases) {
        giveKeys(&clicked == &colors ? other : colors);
        clicked.windowHandle()->requestActivate(); // as some desktops do
        EXPECT_TRUE(QTest::qWaitFor([&, &its = expected] { return hasKeys(its); })) << what;
        processTurns();
        EXPECT_TRUE(hasKeys(expected)) << what;
    }
}
