#include "light/tone.h"

#include <gtest/gtest.h>

// A display shows strong colors at full strength long before they are as bright as a lamp. Taken
// for lamps, the brightest leaves of a meadow would glow when the picture is darkened.
TEST(relit, TellsLampsFromStrongColors)
{
    const Color lamp{1, 1, 1}, leaf{0.95f, 1, 0.4f}, darkerLeaf{0.8f, 0.85f, 0.35f};
    EXPECT_GT(brightness(relit(lamp, 0.25f)), 0.9);
    const float contrast = brightness(leaf) - brightness(darkerLeaf);
    EXPECT_LT(brightness(relit(leaf, 0.25f)) - brightness(relit(darkerLeaf, 0.25f)), contrast);
}
