#include "controls/KXButton.h"
#include "controls/KXSSegmentedControl.h"
#include "popovers/PopoverView.h"
#include "sheets/KXSheet.h"
#include "text/KXFineTuneTextField.h"

#include <QAccessible>
#include <QLabel>
#include <QTest>

#include <gtest/gtest.h>

static QAccessibleInterface* spoken(QWidget* view)
{
    return QAccessible::queryAccessibleInterface(view);
}

TEST(ScreenReader, HearsWholeTitlesAndNamesOfPanels)
{
    KXButton button;
    button.setText("Color & Light");
    KXSSegmentedControl segments;
    segments.setTitles({"Black&White", "Color"});
    auto* segment = segments.findChild<QAbstractButton*>();
    QWidget window;
    KXSheet sheet(&window, new QLabel("Merging Brackets..."));
    PopoverView popover(&window, new QLabel("Brush"), {});

    const struct {
        QWidget* view;
        QAccessible::Role role;
        const char* name;
    } cases[] = {
        {&button, QAccessible::Button, "Color & Light"},
        {segment, QAccessible::RadioButton, "Black&White"},
        {&sheet, QAccessible::Dialog, "Merging Brackets..."},
        {&popover, QAccessible::Dialog, "Brush"},
    };
    for (const auto& [view, role, name] : cases) {
        EXPECT_EQ(spoken(view)->role(), role) << name;
        EXPECT_EQ(spoken(view)->text(QAccessible::Name), name);
    }
    EXPECT_TRUE(segment->shortcut().isEmpty()); // Alt+W belongs to the menus
}

TEST(ScreenReader, ActsAsAClickDoes)
{
    KXFineTuneTextField angle;
    double value = 0;
    angle.valueDidChangeHandler = [&](double delta) { value += delta; };
    const auto increase = [&] {
        spoken(&angle)->actionInterface()->doAction(QAccessibleActionInterface::increaseAction());
    };
    increase();
    angle.setEnabled(false);
    increase();
    EXPECT_EQ(value, 1);
}

TEST(Keyboard, LeadsToTheEndsOfARow)
{
    KXSSegmentedControl segments;
    segments.setTitles({"None", "Low", "High"});
    QTest::keyClick(&segments, Qt::Key_End);
    EXPECT_EQ(segments.selectedSegment(), 2);
    QTest::keyClick(&segments, Qt::Key_Home);
    EXPECT_EQ(segments.selectedSegment(), 0);
}
