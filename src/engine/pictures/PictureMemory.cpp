#include "pictures/PictureMemory.h"

#include "resources/KXSLocalization.h"

#include <bit>
#include <cstdlib>
#include <map>
#include <mutex>
#include <sys/mman.h>
#include <vector>

static constexpr size_t hugePage = 2 << 20;
static constexpr size_t smallestInHugePages = 3 << 19;
static constexpr size_t smallestKept = 64 << 10, largestKept = 64 << 20;
static constexpr size_t mostKept = 384 << 20; // bytes of all free blocks

// Tiles and maps come and go all the time. Memory that went back to the system in between would
// make work on them several times as slow, since every page is cleared and mapped anew.
class FreeBlocks {
public:
    void* take(size_t bytes)
    {
        const std::lock_guard guard(m_lock);
        std::vector<void*>& blocks = m_blocks[bytes];
        if (blocks.empty())
            return nullptr;
        void* block = blocks.back();
        blocks.pop_back();
        m_bytes -= bytes;
        return block;
    }

    bool keep(void* block, size_t bytes)
    {
        const std::lock_guard guard(m_lock);
        if (m_bytes + bytes > mostKept)
            return false;
        m_blocks[bytes].push_back(block);
        m_bytes += bytes;
        return true;
    }

private:
    std::mutex m_lock;
    std::map<size_t, std::vector<void*>> m_blocks;
    size_t m_bytes = 0;
};

static FreeBlocks& freeBlocks()
{
    static auto* blocks = new FreeBlocks; // outlives the last picture
    return *blocks;
}

// A few sizes for all, so that a free block finds a new use.
static size_t rounded(size_t bytes)
{
    const size_t grain = std::max(std::bit_floor(bytes) / 8, size_t(4096));
    const size_t size = (bytes + grain - 1) / grain * grain;
    return size < smallestInHugePages ? size : (size + hugePage - 1) / hugePage * hugePage;
}

void PictureMemory::install()
{
    static auto* memory = new PictureMemory; // outlives the last picture
    cv::Mat::setDefaultAllocator(memory);
}

static const bool isInstalled = (PictureMemory::install(), true);

static void* newBlock(size_t bytes)
{
    if (bytes < smallestKept)
        return cv::fastMalloc(bytes);
    const size_t size = rounded(bytes);
    if (void* known = size <= largestKept ? freeBlocks().take(size) : nullptr)
        return known;
    void* block = std::aligned_alloc(size < smallestInHugePages ? 4096 : hugePage, size);
    if (!block)
        CV_Error(cv::Error::StsNoMem, "No memory for a picture of this size");
    if (size >= smallestInHugePages)
        madvise(block, size, MADV_HUGEPAGE);
    return block;
}

static void release(void* block, size_t bytes)
{
    if (bytes < smallestKept)
        cv::fastFree(block);
    else if (rounded(bytes) > largestKept || !freeBlocks().keep(block, rounded(bytes)))
        std::free(block);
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
    if (!(data->flags & cv::UMatData::USER_ALLOCATED))
        release(data->origdata, data->size);
    delete data;
}

bool isOutOfMemory(const std::exception& error)
{
    const auto* ofPixels = dynamic_cast<const cv::Exception*>(&error);
    return dynamic_cast<const std::bad_alloc*>(&error)
        || (ofPixels && ofPixels->code == cv::Error::StsNoMem);
}

Failure failureFrom(const std::exception& error)
{
    if (isOutOfMemory(error))
        return {localized("There is not enough memory for this picture.")};
    return {error.what()};
}
