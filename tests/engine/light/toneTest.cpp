#include "light/tone.h"

#include <gtest/gtest.h>

// Around the sun and on lamps a picture fades to white within a few values. Whatever tears them
// apart cuts the sun out of its sky.
TEST(relitLight, FadesToWhiteAsSoftlyAsThePicture)
{
    const struct {
        const char* what;
        Color color;
    } cases[] = {{"cloud", {0.8f, 0.8f, 0.8f}}, {"sky around the sun", {1, 0.94f, 0.8f}},
        {"lamp shade", {1, 1, 0.6f}}, {"blue sky", {0.75f, 0.88f, 1}}};
    constexpr Color white{1, 1, 1};
    for (const auto& [what, color] : cases) {
        const int steps = std::lround(255 * largest(white - color)); // of one value in a file
        for (const float factor : {0.25f, 0.7f, 1.5f, 4.f}) {
            Color brighter = encoded(relitLight(white, factor));
            for (int i = 1; i <= steps; ++i) {
                const Color value = mix(white, color, float(i) / steps);
                const Color relit = encoded(relitLight(decoded(value), factor));
                const Color change = brighter - relit;
                EXPECT_GT(smallest(change), -1e-3) << what << " × " << factor << " at " << i;
                EXPECT_LT(largest(change), 3.5 / 255) << what << " × " << factor << " at " << i;
                brighter = relit;
            }
        }
    }
}
