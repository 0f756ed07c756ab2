#include "pictures/PictureMemory.h"

#include "pictures/FreeMemory.h"
#include "pictures/freshMemory.h"
#include "resources/KXSLocalization.h"

#include <algorithm>
#include <bit>
#include <malloc.h>
#include <map>
#include <mutex>
#include <sys/mman.h>
#include <vector>

static constexpr size_t smallestKept = 64 << 10, largestKept = 192 << 20;
static constexpr size_t mostKept = 384 << 20; // bytes of all free blocks

// Tiles and maps come and go all the time. Memory that went back to the system in between would
// make work on them several times as slow, since every page is cleared and mapped anew.
class FreeBlocks {
public:
    void* take(size_t bytes)
    {
        const std::lock_guard guard(m_lock);
        Blocks& blocks = ofSize(bytes);
        if (blocks.free.empty())
            return nullptr;
        void* block = blocks.free.back();
        blocks.free.pop_back();
        m_bytes -= bytes;
        return block;
    }

    void keep(void* block, size_t bytes)
    {
        std::unique_lock guard(m_lock);
        ofSize(bytes).free.push_back(block);
        m_bytes += bytes;
        shrink(mostKept, guard);
    }

    // So that a whole picture adds little to what is held.
    void makeRoomFor(size_t bytes)
    {
        constexpr size_t used = 32 << 20; // again and again, by tiles
        std::unique_lock guard(m_lock);
        shrink(std::max(used, m_bytes - std::min(m_bytes, bytes)), guard);
    }

    void clear()
    {
        std::unique_lock guard(m_lock);
        shrink(0, guard);
    }

private:
    struct Blocks {
        std::vector<void*> free;
        quint64 lastUse = 0;
    };

    // Blocks go first whose size nobody has asked for since longest.
    void shrink(size_t limit, std::unique_lock<std::mutex>& guard)
    {
        std::vector<std::pair<void*, size_t>> dropped;
        while (m_bytes > limit) {
            const auto oldest = std::ranges::min_element(m_blocks, {}, [](const auto& blocks) {
                return blocks.second.free.empty() ? ~quint64(0) : blocks.second.lastUse;
            });
            auto& [size, blocks] = *oldest;
            dropped.emplace_back(blocks.free.back(), size);
            blocks.free.pop_back();
            m_bytes -= size;
        }
        guard.unlock(); // nobody waits for the system
        for (const auto& [block, size] : dropped)
            munmap(block, size);
    }

    Blocks& ofSize(size_t bytes)
    {
        Blocks& blocks = m_blocks[bytes];
        blocks.lastUse = ++m_uses;
        return blocks;
    }

    std::mutex m_lock;
    std::map<size_t, Blocks> m_blocks;
    quint64 m_uses = 0;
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
    return size < smallestInOwnPages ? size : (size + hugePage - 1) / hugePage * hugePage;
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
    if (size >= smallestOfPicture)
        freeBlocks().makeRoomFor(size);
    // The system promises more than it has, and ends a program that makes use of that.
    const bool isThere = size < smallestOfPicture || FreeMemory::now().holds(double(size));
    void* block = isThere ? freshMemory(size) : nullptr;
    if (!block)
        CV_Error(cv::Error::StsNoMem, "No memory for a picture of this size");
    return block;
}

static void release(void* block, size_t bytes)
{
    if (bytes < smallestKept)
        cv::fastFree(block);
    else if (const size_t size = rounded(bytes); size > largestKept)
        munmap(block, size);
    else
        freeBlocks().keep(block, size);
}

void PictureMemory::giveBack()
{
    freeBlocks().clear();
    malloc_trim(0);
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
    qWarning("%s", error.what()); // for developers
    return {localized("The program can't handle this picture.")};
}
