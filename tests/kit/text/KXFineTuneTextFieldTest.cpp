#include "text/KXFineTuneTextField.h"

#include <QAccessible>
#include <QTest>

#include <gtest/gtest.h>

TEST(KXFineTuneTextField, ReportsEachStepAndTheEnd)
{
    KXFineTuneTextField field;
    QStringList calls;
    field.valueDidChangeHandler = [&](double delta) {
        calls << QString::number(delta);
        field.move(field.x() + 30, 0); // as when its text gets longer
    };
    field.valueDidEndChangingHandler = [&] { calls << "end"; };
    field.resize(100, 20);
    field.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&field));

    QTest::mouseClick(&field, Qt::LeftButton);
    EXPECT_EQ(calls, QStringList()) << "A click is no drag";
    field.dragBy(2.5);
    QTest::keyClick(&field, Qt::Key_Left);
    QAccessibleInterface* accessible = QAccessible::queryAccessibleInterface(&field);
    EXPECT_EQ(accessible->role(), QAccessible::Slider);
    accessible->actionInterface()->doAction(QAccessibleActionInterface::increaseAction());
    EXPECT_EQ(calls, QStringList({"2.5", "end", "-1", "end", "1", "end"}));

    calls.clear();
    const QPoint press = field.mapToGlobal(QPoint(50, 10));
    const auto place = [&](int x) { return field.mapFromGlobal(press + QPoint(x, 0)); };
    QTest::mousePress(&field, Qt::LeftButton, {}, place(0));
    QTest::mouseMove(&field, place(3));
    QTest::mouseMove(&field, place(-1));
    field.hide();
    EXPECT_EQ(calls, QStringList({"3", "-4", "end"}));

    calls.clear();
    field.show();
    QTest::mousePress(&field, Qt::LeftButton, {}, {50, 10});
    QTest::mouseMove(&field, {52, 10});
    field.setEnabled(false);
    EXPECT_EQ(calls, QStringList({"2", "end"}));
}

TEST(KXFineTuneTextField, MayEndWhileItReports)
{
    auto* field = new KXFineTuneTextField;
    const QPointer<QWidget> watched = field;
    field->valueDidChangeHandler = [=](double) { delete field; };
    field->dragBy(1);
    EXPECT_FALSE(watched);
}
