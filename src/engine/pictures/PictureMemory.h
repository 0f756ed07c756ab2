#pragma once

#include "basics/Result.h"

#include <opencv2/core.hpp>

// Memory for large pictures in huge pages, which makes a fresh buffer four times as fast.
class PictureMemory : public cv::MatAllocator {
public:
    static void install(); // for every cv::Mat from now on
    // Hands to the system what is kept for the next pictures. Any thread; takes some milliseconds.
    static void giveBack();

    cv::UMatData* allocate(int dimensions, const int* sizes, int type, void* data, size_t* steps,
        cv::AccessFlag flags, cv::UMatUsageFlags usage) const override;
    bool allocate(
        cv::UMatData* data, cv::AccessFlag flags, cv::UMatUsageFlags usage) const override;
    void deallocate(cv::UMatData* data) const override;
};

// Pictures are large, and the memory may not hold another one. Work on them ends with an exception
// then, whose own text says little.
bool isOutOfMemory(const std::exception& error);
Failure failureFrom(const std::exception& error);
