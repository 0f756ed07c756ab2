#include "rendering/RenderCache.h"

#include <thread>

TEST(RenderCache, HoldsOneValueOfAKeyThatTwoRendersMakeAtOnce)
{
    RenderCache cache(1 << 20);
    const auto render = [&] {
        for (int i = 0; i < 200000; ++i)
            cache.keep(1, std::make_shared<const int>(i), 1);
    };
    {
        const std::jthread one(render), other(render);
    }
    cache.setByteLimit(1); // a second one would go now, and take the key along
    EXPECT_TRUE(cache.find<int>(1));
}
