#include "screens/ScreenProfile.h"

#include "screenProperty.h"
#include "wait.h"

#include <QGuiApplication>

#include <gtest/gtest.h>

TEST(ScreenProfile, FollowsWhatTheDisplayHas)
{
    if (QGuiApplication::platformName() != "xcb")
        GTEST_SKIP() << "needs an X display";
    QByteArrayList told;
    ScreenProfile profile([&](const QByteArray& icc) { told << icc; });
    const auto tells = [&](const QByteArray& icc) {
        return processEventsUntil([&] { return !told.isEmpty(); }) && told.takeFirst() == icc;
    };

    setScreenProperty("of another screen", "_ICC_PROFILE_1");
    setScreenProperty("first");
    QWindow window;
    window.show();
    profile.follow(&window);
    EXPECT_EQ(told, QByteArrayList({"first"})) << "before the window is painted";
    told.clear();

    setScreenProperty("second");
    EXPECT_TRUE(tells("second"));
    setScreenProperty({});
    EXPECT_TRUE(tells({}));
    setScreenProperty("third");
    EXPECT_TRUE(tells("third"));
    setScreenProperty(QByteArray(9 << 20, 'x'));
    EXPECT_TRUE(tells({})) << "absurdly large";
    EXPECT_EQ(profile.icc(), QByteArray());
    setScreenProperty({}, "_ICC_PROFILE_1");
    setScreenProperty({});
}
