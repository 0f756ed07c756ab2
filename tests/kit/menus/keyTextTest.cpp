#include "menus/keyText.h"

#include <gtest/gtest.h>

TEST(TextOfKey, CanBeRead)
{
    const std::pair<KXUnicodeValues, QString> cases[] = {
        {{}, ""},
        {{'s', 0x120000}, "Ctrl+Shift+S"},
        {{9, 0}, "Tab"},
        {{30, 0x880000}, "Alt+↑"}, // arrows carry a mark of their own
        {{'}', 0x100000}, "Ctrl+}"},
    };
    for (const auto& [key, expected] : cases)
        EXPECT_EQ(textOfKey(key), expected);
}
