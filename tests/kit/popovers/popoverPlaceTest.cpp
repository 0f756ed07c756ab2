#include "popovers/PopoverPlace.h"

#include <gtest/gtest.h>

TEST(PopoverPlace, PointsAtItsAnchorInsideTheWindow)
{
    KXSuperMenuSettings settings;
    settings.arrowSize = {20, 10};
    settings.cornerRadius = 5;
    const QRect window(0, 0, 800, 600);
    const QRect middle(390, 290, 20, 20), bottom(390, 570, 20, 20), corner(5, 290, 20, 20);
    const struct {
        const char* what;
        PopoverWish wish;
        QRect body;
        QPoint arrowTip;
    } cases[] = {
        {"below", {{200, 100}, middle, 8}, {300, 320, 200, 100}, {399, 310}},
        {"above", {{200, 100}, middle, 16}, {300, 180, 200, 100}, {399, 290}},
        {"at the right", {{200, 100}, middle, 2}, {420, 250, 200, 100}, {410, 299}},
        {"at the left", {{200, 100}, middle, 4}, {180, 250, 200, 100}, {390, 299}},
        {"above where there is no room below", {{200, 100}, bottom, 8}, {300, 460, 200, 100},
            {399, 570}},
        {"moved into the window", {{200, 100}, corner, 8}, {4, 320, 200, 100}, {19, 310}},
        {"no larger than the window", {{200, 900}, middle, 2}, {420, 4, 200, 592}, {410, 299}},
        {"with a place of the content at the arrow", {{200, 100}, middle, 8, QPoint(20, 0)},
            {379, 320, 200, 100}, {399, 310}},
    };
    for (const auto& [what, wish, body, arrowTip] : cases) {
        const PopoverPlace place = popoverPlace(wish, settings, window);
        EXPECT_EQ(place.body, body) << what;
        EXPECT_EQ(place.arrowTip, arrowTip) << what;
    }
}

TEST(PopoverPlace, KeepsItsOffsets)
{
    KXSuperMenuSettings settings;
    settings.arrowSize = {20, 10};
    settings.offsetsFromPositionView = {0, 0, 0, 4};
    settings.popoverOffset = {-7, 0};
    const PopoverPlace place
        = popoverPlace({{200, 100}, {390, 290, 20, 20}, 8}, settings, {0, 0, 800, 600});
    EXPECT_EQ(place.body, QRect(293, 324, 200, 100));
    EXPECT_EQ(place.arrowTip, QPoint(399, 314));
}
