#include "tools/clone/KXCloneAndStampSettings.h"

#include "PostedNotifications.h"

TEST(KXCloneAndStampSettings, TellsWhatChanged)
{
    using Clone = KXCloneAndStampSettings;
    const struct {
        const char* what;
        std::function<void(Clone&)> change;
        QStringList posted;
    } cases[] = {
        {"softness", [](Clone& c) { c.changeSoftnessWithStep(-1); },
            {KXCloneAndStampSoftnessDidChange}},
        {"opacity", [](Clone& c) { c.setOpacity(20); }, {KXCloneAndStampOpacityDidChange}},
        {"eraser", [](Clone& c) { c.setEraseMode(true); }, {KXCloneAndStampEraseModeDidChange}},
        {"source", [](Clone& c) { c.flagsChanged(Qt::AltModifier); },
            {KXCloneAndStampSourceKeyDidChange}},
        {"values that it has", [](Clone& c) { c.resetSettings(), c.setEraseMode(false); }, {}},
        {"a step beyond the smallest radius",
            [](Clone& c) { c.setBrushRadius(5), c.changeBrushRadiusWithStep(-1); },
            {KXCloneAndStampBrushRadiusDidChange, KXCloneAndStampBrushRadiusDidChange}},
        {"a step beyond the largest radius",
            [](Clone& c) { c.setBrushRadius(200), c.changeBrushRadiusWithStep(1); },
            {KXCloneAndStampBrushRadiusDidChange}},
    };
    for (const auto& [what, change, expected] : cases) {
        Clone clone;
        PostedNotifications posted(&clone,
            {KXCloneAndStampBrushRadiusDidChange, KXCloneAndStampSoftnessDidChange,
                KXCloneAndStampOpacityDidChange, KXCloneAndStampEraseModeDidChange,
                KXCloneAndStampSourceKeyDidChange});
        change(clone);
        EXPECT_EQ(posted.take(), expected) << what;
    }
}
