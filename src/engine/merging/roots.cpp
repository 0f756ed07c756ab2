#include "merging/roots.h"

#include "light/fast.h"

#include <tbb/parallel_for.h>

static VECTORIZED void takeRootsOfRow(ushort* numbers, int count)
{
    for (int i = 0; i < count; ++i)
        numbers[i] = ushort(int(std::sqrt(numbers[i] * 65535.f) + 0.5f));
}

void takeRoots(cv::Mat& light)
{
    tbb::parallel_for(0, light.rows,
        [&](int y) { takeRootsOfRow(light.ptr<ushort>(y), light.cols * light.channels()); });
}
