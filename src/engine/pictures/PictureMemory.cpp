#include "pictures/PictureMemory.h"

#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>

static constexpr size_t hugePage = 2 << 20;
static constexpr size_t smallestInHugePages = 2 * hugePage;
static constexpr int keptForTiles = 256 << 20;

void PictureMemory::install()
{
    static auto* memory = new PictureMemory; // outlives the last picture
    cv::Mat::setDefaultAllocator(memory);
    // Tiles come and go all the time. Memory that went back to the system in between would make
    // work on them five times as slow, since every page is cleared and mapped anew.
    mallopt(M_MMAP_THRESHOLD, smallestInHugePages);
    mallopt(M_TRIM_THRESHOLD, keptForTiles);
}

static const bool isInstalled = (PictureMemory::install(), true);

static void* newBlock(size_t bytes)
{
    if (bytes < smallestInHugePages)
        return cv::fastMalloc(bytes);
    const size_t wholePages = (bytes + hugePage - 1) / hugePage * hugePage;
    void* block = std::aligned_alloc(hugePage, wholePages);
    if (!block)
        CV_Error(cv::Error::StsNoMem, "No memory for a picture of this size");
    madvise(block, wholePages, MADV_HUGEPAGE);
    return block;
}

cv::UMatData* PictureMemory::allocate(int dimensions, const int* sizes, int type, void* data,
    size_t* steps, cv::AccessFlag, cv::UMatUsageFlags) const
{
    size_t total = CV_ELEM_SIZE(type);
    for (int i = dimensions - 1; i >= 0; --i) {
        if (steps && data && steps[i] != cv::Mat::AUTO_STEP)
            total = steps[i];
        else if (steps)
            steps[i] = total;
        total *= size_t(sizes[i]);
    }
    auto* block = new cv::UMatData(this);
    block->data = block->origdata = static_cast<uchar*>(data ? data : newBlock(total));
    block->size = total;
    if (data)
        block->flags |= cv::UMatData::USER_ALLOCATED;
    return block;
}

bool PictureMemory::allocate(cv::UMatData* data, cv::AccessFlag, cv::UMatUsageFlags) const
{
    return data;
}

void PictureMemory::deallocate(cv::UMatData* data) const
{
    if (!data)
        return;
    if (!(data->flags & cv::UMatData::USER_ALLOCATED)) {
        if (data->size < smallestInHugePages)
            cv::fastFree(data->origdata);
        else
            std::free(data->origdata);
    }
    delete data;
}
