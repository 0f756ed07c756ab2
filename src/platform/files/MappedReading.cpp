#include "files/MappedReading.h"

#include <csignal>
#include <cstdint>
#include <mutex>

#include <sys/mman.h>
#include <unistd.h>

static thread_local bool isReading = false;
static const uintptr_t pageSize = sysconf(_SC_PAGESIZE);

static void replaceLostPage(int, siginfo_t* fault, void*)
{
    const uintptr_t lost = uintptr_t(fault->si_addr) / pageSize * pageSize;
    constexpr int zeros = MAP_FIXED | MAP_PRIVATE | MAP_ANONYMOUS;
    if (!isReading
        || mmap(reinterpret_cast<void*>(lost), pageSize, PROT_READ, zeros, -1, 0) == MAP_FAILED)
        std::signal(SIGBUS, SIG_DFL); // which comes again at once
}

MappedReading::MappedReading()
{
    static std::once_flag once;
    std::call_once(once, [] {
        struct sigaction action = {};
        action.sa_sigaction = replaceLostPage;
        action.sa_flags = SA_SIGINFO;
        sigaction(SIGBUS, &action, nullptr);
    });
    isReading = true;
}

MappedReading::~MappedReading() { isReading = false; }
