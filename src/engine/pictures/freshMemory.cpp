#include "pictures/freshMemory.h"

#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <mutex>
#include <sys/mman.h>
#include <utility>

// The system clears the pages on all cores at once, else whoever fills them waits for each one.
static void clearPages(char* block, size_t size)
{
    constexpr size_t part = 4 * hugePage;
    tbb::this_task_arena::isolate([&] {
        tbb::parallel_for(size_t(0), (size + part - 1) / part, [&](size_t i) {
            madvise(block + i * part, std::min(part, size - i * part), MADV_POPULATE_WRITE);
        });
    });
}

static char* newPages(size_t size)
{
    const size_t room = size + hugePage; // for a start at a multiple
    void* found = mmap(nullptr, room, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (found == MAP_FAILED)
        return nullptr;

    char* const start = static_cast<char*>(found);
    const size_t before = (hugePage - size_t(start) % hugePage) % hugePage;
    if (before > 0)
        munmap(start, before);
    char* const block = start + before;
    munmap(block + size, hugePage - before);
    madvise(block, size, MADV_HUGEPAGE);
    return block;
}

namespace {

// Small blocks lie side by side: the system brings a huge page in the time of a few small ones.
class SmallBlocks {
public:
    void* next(size_t size)
    {
        const std::lock_guard guard(m_lock);
        if (size_t(m_end - m_next) < size)
            beginRow();
        if (!m_next)
            return nullptr;
        // Now, since several threads that touch a page at once would all clear one.
        for (; m_cleared < m_next + size; m_cleared += hugePage)
            madvise(m_cleared, hugePage, MADV_POPULATE_WRITE);
        return std::exchange(m_next, m_next + size);
    }

private:
    void beginRow()
    {
        constexpr size_t row = 8 * hugePage;
        if (m_next < m_end)
            munmap(m_next, m_end - m_next);
        m_next = m_cleared = newPages(row);
        m_end = m_next ? m_next + row : nullptr;
    }

    std::mutex m_lock;
    char *m_next = nullptr, *m_cleared = nullptr, *m_end = nullptr;
};

}

void* freshMemory(size_t size)
{
    static SmallBlocks smallBlocks;
    if (size < smallestInOwnPages)
        return smallBlocks.next(size);
    char* const block = newPages(size);
    if (block && size >= smallestOfPicture)
        clearPages(block, size);
    return block;
}
