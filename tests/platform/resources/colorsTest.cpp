#include "resources/colors.h"

TEST(Colors, ReadHexadecimalTexts)
{
    EXPECT_EQ(kxColorWithHEXString("#FDB841"), kxColorWithRed(253, 184, 65, 1));
    EXPECT_EQ(kxColorWithHEXString("fdb841"), kxColorWithRed(253, 184, 65, 1));
    EXPECT_EQ(kxColorWithRed(25, 25, 25, 0.9).alpha(), 230);
    for (const char* text : {"", "#", "#fff", "red", "#FDB84", "#FDB8411", "#FDB84G"})
        EXPECT_FALSE(kxColorWithHEXString(text).isValid()) << text;
}
