#include "controls/KXSSegmentedControl.h"

#include <QAbstractButton>
#include <QAccessible>
#include <QPointer>
#include <QTest>

#include <gtest/gtest.h>

static QAbstractButton* segment(const QWidget& control, int index)
{
    return control.findChildren<QAbstractButton*>().value(index);
}

TEST(KXSSegmentedControl, TellsOnlyWhatTheUserSelects)
{
    KXSSegmentedControl control;
    control.setSelectedSegment(2);
    control.setTitles({"None", "Low", "High"});
    EXPECT_EQ(control.selectedSegment(), 2) << "wished before the titles came";
    control.show();
    QList<int> selected;
    control.action = [&] { selected << control.selectedSegment(); };
    const auto click
        = [&](int index) { QTest::mouseClick(segment(control, index), Qt::LeftButton); };
    const auto press
        = [&](Qt::Key key) { QTest::keyClick(segment(control, control.selectedSegment()), key); };

    const struct {
        const char* what;
        std::function<void()> act;
        int expected;
        bool isTold;
    } steps[] = {
        {"a click", [&] { click(1); }, 1, true},
        {"the same again", [&] { click(1); }, 1, false},
        {"code", [&] { control.setSelectedSegment(0); }, 0, false},
        {"code beyond the end", [&] { control.setSelectedSegment(3); }, 0, false},
        {"an arrow", [&] { press(Qt::Key_Right); }, 1, true},
        {"another one", [&] { press(Qt::Key_Right); }, 2, true},
        {"an arrow at the end", [&] { press(Qt::Key_Right); }, 2, false},
        {"an arrow back", [&] { press(Qt::Key_Left); }, 1, true},
        {"the same titles",
            [&] {
                control.setTitles({"None", "Low", "High"});
            },
            1, false},
        {"fewer titles", [&] { control.setTitles({"None"}); }, 0, false},
    };
    for (const auto& [what, act, expected, isTold] : steps) {
        selected.clear();
        act();
        EXPECT_EQ(control.selectedSegment(), expected) << what;
        EXPECT_TRUE(segment(control, expected)->isChecked()) << what;
        EXPECT_EQ(selected, isTold ? QList{expected} : QList<int>()) << what;
    }
}

TEST(KXSSegmentedControl, MayEndInItsAction)
{
    for (const bool byKey : {false, true}) {
        QPointer<KXSSegmentedControl> control = new KXSSegmentedControl;
        control->setTitles({"One", "Two"});
        control->action = [&] { delete control; };
        if (byKey)
            QTest::keyClick(segment(*control, 0), Qt::Key_Right);
        else
            QTest::mouseClick(segment(*control, 1), Qt::LeftButton);
        EXPECT_FALSE(control);
    }
}

TEST(KXSSegmentedControl, ReadsAsRadioButtons)
{
    KXSSegmentedControl control;
    control.setTitles({"Shadows", "Highlights"});
    control.setSelectedSegment(1);
    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(segment(control, 1));
    ASSERT_TRUE(reader);
    EXPECT_EQ(reader->role(), QAccessible::RadioButton);
    EXPECT_EQ(reader->text(QAccessible::Name), "Highlights");
    EXPECT_TRUE(reader->state().checked);
}
