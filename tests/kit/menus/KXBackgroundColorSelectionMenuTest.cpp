/*
 * Checks how background colours are read from text, saved by index and chosen from a menu. A
 * choice marks one row, tells the delegate and changes the saved index, which later calls read
 * back. The saved index is shared by the tests.
 */
#include "menus/KXBackgroundColorSelectionMenu.h"

#include "defaults/KXUserDefaults.h"
#include "theme/theme.h"

#include <gtest/gtest.h>

TEST(KXColorSelectionMenuItem, ReadsThreeComponents)
{
    // Text without exactly three components gives an invalid QColor, which is what {} stands for
    // here.
    const std::pair<const char*, QColor> cases[]
        = {{"255,128,0", QColor(255, 128, 0)}, {"1,2", {}}, {"1,2,3,4", {}}, {"", {}}};
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(KXColorSelectionMenuItem({{"color", text}}).color, expected) << text;
}

TEST(KXBackgroundColors, StartsWithTheProgramsOwnAndSurvivesAShorterList)
{
    EXPECT_EQ(KXBackgroundColors::savedSelectedColor(), theme().window);
    // One index lies past the end and one before the start; both fall back to 0, the window colour
    // of the theme.
    for (const int outside : {99, -1}) {
        KXBackgroundColors::saveSelectedColorIndex(outside);
        EXPECT_EQ(KXBackgroundColors::savedSelectedColorIndex(), 0);
        EXPECT_EQ(KXBackgroundColors::savedSelectedColor(), theme().window);
    }
}

struct Delegate : KXColorSelectionMenuDelegate {
    void colorSelectionMenu(
        KXColorSelectionMenu*, const KXColorSelectionMenuItem& didSelectItem, int ofIndex) override
    {
        color = didSelectItem.color;
        index = ofIndex;
    }
    QColor color;
    int index = -1;
};

static QList<int> marked(const KXSuperMenu& menu)
{
    QList<int> places;
    for (int i = 0; i < menu.itemArray().size(); ++i) {
        if (menu.itemArray()[i]->isChecked())
            places << i;
    }
    return places;
}

TEST(KXBackgroundColorSelectionMenu, MarksTellsAndSavesTheChoice)
{
    EXPECT_EQ(KXBackgroundColorSelectionMenu::menuWithType(2), nullptr);
    for (const int type : {0, 1}) {
        // Type 0 has one row before the colours, so colour 2 is row 3 there and row 2 in type 1.
        // The delegate and the saved index count colours only.
        const int headings = type == 0 ? 1 : 0;
        const auto delegate = std::make_shared<Delegate>();
        const auto menu = KXBackgroundColorSelectionMenu::menuWithType(type, delegate);

        menu->choose(menu->itemArray()[2 + headings]);
        EXPECT_EQ(marked(*menu), QList<int>({2 + headings}));
        EXPECT_EQ(delegate->index, 2);
        EXPECT_EQ(delegate->color, KXBackgroundColors::itemAtIndex(2).color);
        EXPECT_EQ(KXBackgroundColors::savedSelectedColorIndex(), 2);

        // Clearing the marks must leave the saved index alone, since kSavedIndex then has to mark
        // colour 2 again.
        menu->selectItemWithIndex(-1);
        EXPECT_EQ(marked(*menu), QList<int>());
        menu->selectItemWithIndex(KXColorSelectionMenu::kSavedIndex);
        EXPECT_EQ(marked(*menu), QList<int>({2 + headings}));
    }
}
