#include "light/tone.h"

#include <gtest/gtest.h>

// A display shows strong colors at full strength long before they are as bright as a lamp. Taken
// for lamps, the brightest leaves of a meadow would glow when the picture is darkened.
TEST(relitLight, TellsLampsFromStrongColors)
{
    const auto quarter
        = [](Color value) { return brightness(encoded(relitLight(decoded(value), 0.25f))); };
    const Color lamp{1, 1, 1}, leaf{0.95f, 1, 0.4f}, darkerLeaf{0.8f, 0.85f, 0.35f};
    EXPECT_GT(quarter(lamp), 0.9);
    const float contrast = brightness(leaf) - brightness(darkerLeaf);
    EXPECT_LT(quarter(leaf) - quarter(darkerLeaf), contrast);
}
