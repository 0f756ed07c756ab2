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
    colors.activateWindow();
    ASSERT_TRUE(QTest::qWaitFor([&] { return hasKeys(colors); }));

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
        bool hadKeys = false;
        const auto watch = QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged,
            [&, its = clicked.windowHandle()](QWindow* now) { hadKeys |= now == its; });
        clicked.windowHandle()->requestActivate(); // as some desktops do
        EXPECT_TRUE(QTest::qWaitFor([&] { return hadKeys; })) << what;
        processTurns();
        EXPECT_TRUE(QTest::qWaitFor([&, &its = expected] { return hasKeys(its); }, 1000)) << what;
        QObject::disconnect(watch);
    }
}
