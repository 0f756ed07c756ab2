#pragma once

#include <csignal>

#include <sys/resource.h>

// While it lives, no file of this program can grow beyond some bytes: like a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 100)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit limit{bytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before;
};
