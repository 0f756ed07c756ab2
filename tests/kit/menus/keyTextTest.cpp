#include "menus/keyText.h"

#include <gtest/gtest.h>

TEST(TextOfKey, CanBeRead)
{
    using enum KXUnicodeValues::Mask;
    const std::pair<KXUnicodeValues, QString> cases[] = {
        {{}, ""},
        {{'s', Control | Shift}, "Ctrl+Shift+S"},
        {{9, 0}, "Tab"},
        {{30, Alt | Function}, "Alt+↑"},
        {{'}', Control}, "Ctrl+}"},
    };
    for (const auto& [key, expected] : cases)
        EXPECT_EQ(textOfKey(key), expected);
}
