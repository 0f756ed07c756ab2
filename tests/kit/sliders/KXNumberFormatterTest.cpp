#include "sliders/KXNumberFormatter.h"

#include <gtest/gtest.h>

TEST(KXNumberFormatter, WritesNumbers)
{
    const struct {
        KXNumberFormatter formatter;
        double value;
        const char* text;
    } cases[] = {
        {{}, 28.4, "28"},
        {{"+0.00", 0.04}, 8.75, "+0.35"},
        {{"+0"}, -62, "-62"},
        {{"+0"}, 0.2, "0"},
        {{"+0.0"}, -0.04, "0.0"},
        {{"", 9.99}, 5, "50"},
        {{"%s%n"}, 7, "7"},
    };
    for (const auto& [formatter, value, text] : cases)
        EXPECT_EQ(formatter.textOf(value), text);
}

TEST(KXNumberFormatter, ReadsTypedNumbers)
{
    const KXNumberFormatter exposure{"+0.00", 0.04};
    const struct {
        const char* text;
        std::optional<double> value;
    } cases[] = {
        {"+0.35", 8.75},
        {" 1,5 ", 37.5},
        {"−2", -50},
        {"", {}},
        {"two", {}},
        {"nan", {}},
        {"1e999", {}},
    };
    for (const auto& [text, value] : cases) {
        const auto read = exposure.valueOf(text);
        ASSERT_EQ(read.has_value(), value.has_value()) << text;
        EXPECT_NEAR(read.value_or(0), value.value_or(0), 1e-9) << text;
    }
}
