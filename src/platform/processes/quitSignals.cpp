#include "processes/quitSignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <sys/socket.h>
#include <unistd.h>

static int ends[2]; // a signal handler may do little more than write

static void wake(int) { (void)!write(ends[0], "", 1); }

void handleQuitSignals(std::function<void()> f)
{
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return;
    auto* notifier = new QSocketNotifier(ends[1], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [f = std::move(f)] {
        char byte;
        if (read(ends[1], &byte, 1) == 1)
            f();
    });

    struct sigaction action = {};
    action.sa_handler = wake;
    action.sa_flags = int(SA_RESTART | SA_RESETHAND);
    for (const int signal : {SIGHUP, SIGINT, SIGTERM})
        sigaction(signal, &action, nullptr);
}
