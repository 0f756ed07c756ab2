#include "tools/dodgeburn/KXDodgeBurnSettings.h"

#include "PostedNotifications.h"

TEST(KXDodgeBurnSettings, KeepsTheValuesOfEachBrush)
{
    // As the document holds them.
    const std::shared_ptr<KXFilterSettingsProtocol> current
        = std::make_shared<KXDodgeBurnSettings>();
    const auto brushes = std::dynamic_pointer_cast<KXDodgeBurnSettings>(current);
    ASSERT_TRUE(brushes);

    brushes->changeBrushRadiusWithStep(3);
    brushes->changeStrengthWithStep(-20);
    brushes->setSoftness(120);
    PostedNotifications posted(
        current, {KXDodgeBurnStateDidChangeNotification, KXDodgeBurnStrengthDidChangeNotification});
    brushes->setState(KXDodgeBurnSettings::Erase);
    EXPECT_EQ(posted.take(),
        QStringList(
            {KXDodgeBurnStrengthDidChangeNotification, KXDodgeBurnStateDidChangeNotification}));
    EXPECT_EQ(brushes->brushRadius(), 50);
    EXPECT_EQ(brushes->strength(), 100);

    brushes->changeStrengthWithStep(-1);
    EXPECT_EQ(brushes->strength(), 100) << "the eraser has no steps";

    brushes->setBrushRadius(250);
    EXPECT_TRUE(brushes->isBrushRadiusMax());
    brushes->setState(KXDodgeBurnSettings::Dodge);
    EXPECT_EQ(brushes->brushRadius(), 68);
    EXPECT_EQ(brushes->strength(), 1);
    EXPECT_EQ(brushes->softness(), 100);
}
