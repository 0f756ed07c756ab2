#include "views/romanNumeral.h"

#include <gtest/gtest.h>

TEST(RomanNumeral, Counts)
{
    const std::pair<int, const char*> cases[]
        = {{0, "0"}, {4, "IV"}, {1994, "MCMXCIV"}, {3999, "MMMCMXCIX"}, {4000, "MMMM"}};
    for (const auto& [number, numeral] : cases)
        EXPECT_EQ(romanNumeral(number), numeral);
}
