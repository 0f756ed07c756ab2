#include "tools/masks/KXBrushSettings.h"

#include "PostedNotifications.h"
#include "notifications/names.h"
#include "time/KXTestClock.h"
#include "views/KXMouseEvent.h"

#include <limits>

using PointerType = QPointingDevice::PointerType;

TEST(KXBrushSettings, KeepsTheRadiusWithinItsSlider)
{
    const struct {
        double from, step, expected;
        bool isMin, isMax;
    } cases[] = {
        {50, 1, 56, false, false},
        {50, -0.5, 47, false, false},
        {11.7, -1, 5.7, true, false}, // shown without its fraction, so as the smallest
        {8, -1, 5, true, false},
        {1, 0, 5, true, false},
        {199.9, 0, 199.9, false, false},
        {198, 1, 200, false, true},
        {250, 0, 200, false, true},
        {std::numeric_limits<double>::quiet_NaN(), 0, 200, false, true},
    };
    for (const auto& [from, step, expected, isMin, isMax] : cases) {
        KXBrushSettings brush;
        brush.setBrushRadius(from);
        brush.changeBrushRadiusWithStep(step);
        EXPECT_DOUBLE_EQ(brush.brushRadius(), expected) << from;
        EXPECT_EQ(brush.isBrushRadiusMin(), isMin) << from;
        EXPECT_EQ(brush.isBrushRadiusMax(), isMax) << from;
    }
}

TEST(KXBrushSettings, AnnouncesChangesOnly)
{
    KXBrushSettings brush;
    PostedNotifications posted(&brush, {kKXBrushSettingsDidChangeNotification});
    brush.setSoftness(5);
    brush.changeSoftnessWithStep(-1);
    EXPECT_EQ(posted.take().size(), 2);
    EXPECT_TRUE(brush.isSoftnessMin());

    brush.changeSoftnessWithStep(-1);
    EXPECT_EQ(posted.take().size(), 0);

    brush.setBrushRadius(120);
    brush.changeOpacityWithStep(-60);
    posted.take();
    brush.resetSettings();
    EXPECT_EQ(posted.take().size(), 3);
    EXPECT_EQ(brush.brushRadius(), 50);
    EXPECT_EQ(brush.softness(), 100);
    EXPECT_EQ(brush.opacity(), 100);
}

TEST(KXBrushSettings, ErasesWithOptionOrTheEndOfThePen)
{
    KXBrushSettings brush;
    PostedNotifications cursors({}, {KXCursorDidChangeNotification});
    brush.flagsChanged(Qt::AltModifier);
    EXPECT_TRUE(brush.isEraseBrush());
    brush.flagsChanged(Qt::AltModifier | Qt::ShiftModifier);
    EXPECT_TRUE(brush.isEraseBrush()) << "another key turned it over again";

    brush.proximityChanged(PointerType::Eraser, true);
    EXPECT_FALSE(brush.isEraseBrush()) << "the eraser of an erasing brush draws";
    brush.flagsChanged({});
    EXPECT_TRUE(brush.isEraseBrush());
    brush.proximityChanged(PointerType::Pen, false);
    EXPECT_TRUE(brush.isEraseBrush());
    brush.proximityChanged(PointerType::Eraser, false);
    EXPECT_FALSE(brush.isEraseBrush());
    EXPECT_EQ(cursors.take().size(), 4);
}

TEST(KXBrushSettings, TakesControlForOptionWhenItIsMeantForTheBrush)
{
    KXTestClock clock;
    KXBrushSettings brush;
    PostedNotifications states(&brush, {kKXBrushSettingsStateDidChangeNotification});
    brush.flagsChanged(Qt::ControlModifier);
    clock.advance(0.2);
    brush.flagsChanged({});
    clock.advance(1);
    EXPECT_EQ(states.take().size(), 0) << "it was too short";

    brush.flagsChanged(Qt::ControlModifier);
    clock.advance(0.5);
    EXPECT_TRUE(brush.isEraseBrush());
    brush.flagsChanged({});
    EXPECT_FALSE(brush.isEraseBrush());

    brush.flagsChanged(Qt::ControlModifier);
    brush.strokeWillBegin({.modifiers = Qt::ControlModifier});
    EXPECT_TRUE(brush.isEraseBrush()) << "a stroke doesn't wait";
    brush.flagsChanged({});
    EXPECT_FALSE(brush.isEraseBrush());
}

TEST(KXBrushSettings, KnowsTheEndOfThePenByItsStroke)
{
    KXBrushSettings brush;
    brush.strokeWillBegin({.eraser = true}); // came near in another mode
    EXPECT_TRUE(brush.isEraseBrush());
    brush.proximityChanged(PointerType::Eraser, true);
    brush.strokeWillBegin({}); // with the mouse, the pen lies on the tablet
    EXPECT_FALSE(brush.isEraseBrush());
}
