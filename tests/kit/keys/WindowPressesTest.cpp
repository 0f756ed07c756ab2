#include "keys/WindowPresses.h"

#include <QMenu>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

#include <optional>

TEST(WindowPresses, HearOfPressesBeforeAnyView)
{
    QStringList calls;
    QWidget window;
    window.resize(200, 100);
    QPushButton button(&window); // at the left
    button.setGeometry(0, 0, 100, 100);
    QObject::connect(&button, &QPushButton::clicked, [&] { calls << "clicked"; });
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    const auto click = [&](int x) {
        calls.clear();
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {x, 50});
        return calls;
    };

    bool swallows = true;
    const WindowPresses first(&button, [&](QWidget* pressed, Qt::MouseButton) {
        calls << (pressed == &button ? "button" : "window");
        return swallows;
    });
    EXPECT_EQ(click(50), QStringList({"button"}));
    EXPECT_EQ(click(150), QStringList({"window"}));

    calls.clear();
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, {50, 50});
    EXPECT_EQ(calls, QStringList({"button", "button"})) << "Each press of a double click counts";

    QTabletEvent pen(QEvent::TabletPress, QPointingDevice::primaryPointingDevice(), {50, 50},
        {50, 50}, 1, 0, 0, 0, 0, 0, {}, Qt::LeftButton, Qt::LeftButton);
    pen.ignore();
    QCoreApplication::sendEvent(window.windowHandle(), &pen);
    EXPECT_TRUE(pen.isAccepted()) << "Else the pen also clicks";

    swallows = false;
    std::optional<WindowPresses> second;
    second.emplace(&window, [&](QWidget*, Qt::MouseButton) {
        calls << "second";
        second.reset();
        return false;
    });
    EXPECT_EQ(click(50), QStringList({"second", "button", "clicked"}));
    EXPECT_EQ(click(50), QStringList({"button", "clicked"}));

    QMenu menu;
    menu.addAction("Undo");
    menu.popup(window.mapToGlobal(QPoint(150, 90)));
    EXPECT_EQ(click(50), QStringList()) << "The press closes the menu";
    EXPECT_FALSE(menu.isVisible());
}
