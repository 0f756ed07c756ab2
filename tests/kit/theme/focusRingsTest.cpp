#include "theme/focusRings.h"
#include "theme/painting.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

TEST(FocusRings, FollowTheKeyboardOnly)
{
    hideFocusRingsWhenPressed();
    QWidget panel;
    auto* columns = new QHBoxLayout(&panel);
    auto *first = new QPushButton("First"), *second = new QPushButton("Second");
    columns->addWidget(first);
    columns->addWidget(second);
    panel.show();
    panel.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&panel));

    first->setFocus();
    QTest::keyClick(panel.windowHandle(), Qt::Key_Tab);
    EXPECT_TRUE(showsFocus(second));
    QTest::mouseClick(panel.windowHandle(), Qt::LeftButton, {}, first->geometry().center());
    EXPECT_FALSE(showsFocus(first) || showsFocus(second));
    QTest::keyClick(panel.windowHandle(), Qt::Key_Tab);
    EXPECT_TRUE(showsFocus(second));
}
