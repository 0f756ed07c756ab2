#include "resources/KXSLocalization.h"

TEST(KXSLocalization, FindsTheText)
{
    const struct {
        const char *key, *expected;
    } cases[] = {
        {"KXCustKeyPresetDomain", "Lyrafen"},
        {"Not in any list", "Not in any list"},
        {"", ""},
        {"Quit <AppName>: <BundleDisplayName> ends", "Quit Lyrafen: Lyrafen ends"},
    };
    for (const auto& [key, expected] : cases)
        EXPECT_EQ(localized(key), expected);
}
