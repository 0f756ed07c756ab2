#include "text/endEditingOnPressOutside.h"

#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

TEST(EndEditingOnPressOutside, EndsPlainFieldsOfThePage)
{
    QWidget window;
    window.resize(200, 100);
    auto page = std::make_unique<QWidget>(&window);
    page->resize(200, 100);
    QLineEdit field(page.get());
    field.resize(100, 30);
    int ends = 0;
    QObject::connect(&field, &QLineEdit::editingFinished, [&] { ++ends; });
    endEditingOnPressOutside(page.get());
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));

    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {50, 15});
    QTest::keyClick(window.windowHandle(), Qt::Key_A);
    EXPECT_EQ(field.text(), "a");
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {150, 80});
    EXPECT_FALSE(field.hasFocus());
    EXPECT_EQ(ends, 1);

    field.setParent(nullptr);
    page.reset();
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {150, 80}); // nobody watches
}
