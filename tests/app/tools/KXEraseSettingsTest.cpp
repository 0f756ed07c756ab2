#include "tools/erase/KXEraseSettings.h"

#include "PostedNotifications.h"
#include "notifications/names.h"

using PointerType = QPointingDevice::PointerType;

TEST(KXEraseSettings, StepsTheRadius)
{
    const struct {
        double from;
        int step;
        double expected;
        int announcements;
    } cases[] = {{20, 1, 26, 1}, {95, 1, 100, 1}, {12, -1, 10, 1}, {100, 1, 100, 0}};
    for (const auto& [from, step, expected, announcements] : cases) {
        KXEraseSettings erase;
        erase.setBrushRadius(from);
        PostedNotifications posted(&erase, {KXCursorDidChangeNotification});
        erase.changeBrushRadiusWithStep(step);
        EXPECT_EQ(erase.brushRadius(), expected);
        EXPECT_EQ(posted.take().size(), announcements) << from;
    }
}

TEST(KXEraseSettings, SwapsTheBrushes)
{
    KXEraseSettings erase;
    erase.setDrawMode(KXEraseSettings::Brush);
    erase.flagsChanged(Qt::AltModifier);
    EXPECT_EQ(erase.drawMode(), KXEraseSettings::EraseBrush);
    erase.proximityChanged(PointerType::Eraser, true);
    EXPECT_FALSE(erase.isEraseBrush());
    erase.flagsChanged({});
    EXPECT_EQ(erase.drawMode(), KXEraseSettings::Brush);
    EXPECT_TRUE(erase.isEraseBrush());
}

TEST(KXEraseSettings, ForgetsKeyAndPenWithThePolygon)
{
    KXEraseSettings erase;
    erase.setDrawMode(KXEraseSettings::Brush);
    erase.proximityChanged(PointerType::Eraser, true);
    erase.flagsChanged(Qt::AltModifier);
    erase.setDrawMode(KXEraseSettings::Polygon);
    erase.flagsChanged({});
    erase.proximityChanged(PointerType::Eraser, false);
    EXPECT_EQ(erase.drawMode(), KXEraseSettings::Polygon);

    erase.setDrawMode(KXEraseSettings::Brush);
    erase.flagsChanged(Qt::ShiftModifier);
    erase.flagsChanged({});
    EXPECT_EQ(erase.drawMode(), KXEraseSettings::Brush);
    EXPECT_FALSE(erase.isEraseBrush());
}
