#include "PretendedMemory.h"
#include "pictures/PictureMemory.h"

#include <gtest/gtest.h>

TEST(FreeMemory, IsWhatTheSystemAndEveryGroupLeave)
{
    const PretendedMemory system(8 << 20);
    const auto now = [] { return std::pair(FreeMemory::now().bytes, FreeMemory::now().withSwap); };
    constexpr double MB = 1 << 20;
    EXPECT_EQ(now(), std::pair(8 * MB, 8 * MB));
    system.write("/proc/meminfo", "MemAvailable: 8192 kB\nSwapFree: 2048 kB\n");
    EXPECT_EQ(now(), std::pair(8 * MB, 10 * MB));

    const QString groups = "/sys/fs/cgroup/";
    system.write("/proc/self/cgroup", "4:memory:/old\n0::/user/editor\n");
    system.write(groups + "user/editor/memory.max", "max\n");
    EXPECT_EQ(now(), std::pair(8 * MB, 10 * MB));
    system.write(groups + "user/memory.max", "7340032\n");
    system.write(groups + "user/memory.current", "4194304\n");
    system.write(groups + "user/memory.stat", "anon 1\ninactive_file 1048576\n");
    EXPECT_EQ(now(), std::pair(4 * MB, 4 * MB));
    system.write(groups + "user/memory.current", "9194304\n");
    EXPECT_EQ(now(), std::pair(0., 0.));
}

TEST(PictureMemory, IsNotTakenWhereTheSystemHasNone)
{
    const PretendedMemory system(100 << 20);
    EXPECT_NO_THROW(cv::Mat(50, 1 << 20, CV_8U));
    try {
        cv::Mat(150, 1 << 20, CV_8U);
        ADD_FAILURE();
    } catch (const std::exception& error) {
        EXPECT_TRUE(isOutOfMemory(error));
    }
}
