#pragma once

#include <thread>

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

// Runs the work on a thread that permissions stop, also when the administrator runs the tests.
template <class Work> void asPlainUser(Work work)
{
    std::thread([&] {
        __user_cap_header_struct thisThread{_LINUX_CAPABILITY_VERSION_3, 0};
        const __user_cap_data_struct none[_LINUX_CAPABILITY_U32S_3] = {};
        syscall(SYS_capset, &thisThread, none);
        work();
    }).join();
}
