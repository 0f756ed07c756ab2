#include "tools/masks/KXLuminocityMaskToolController.h"

#include "tools/masks/KXLuminocityMaskNumbersBarView.h"

#include <QPushButton>

#include <gtest/gtest.h>

TEST(KXLuminocityMaskToolController, ChoosesZones)
{
    KXLuminocityMaskToolController tool;
    const auto zones = tool.view()->findChildren<QAbstractButton*>(QRegularExpression("^$"));
    ASSERT_EQ(zones.size(), 11);
    zones[7]->click();
    zones[3]->click();
    EXPECT_EQ(tool.numbersBarView->enabledNumbers(), QList({3, 7}));

    tool.selectAllButton->click();
    EXPECT_EQ(tool.numbersBarView->enabledNumbers(), QList({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    tool.numbersBarView->setEnabledNumbers({10, 0});
    EXPECT_EQ(tool.numbersBarView->enabledNumbers(), QList({0, 10}));

    tool.applyButton->click(); // nobody listens
    int applied = 0;
    tool.applyButtonClicked = [&] { ++applied; };
    tool.applyButton->click();
    EXPECT_EQ(applied, 1);
}
