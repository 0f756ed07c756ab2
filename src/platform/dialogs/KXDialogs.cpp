#include "dialogs/KXDialogs.h"

#include "time/threads.h"

#include <QCoreApplication>
#include <QSemaphore>

#include <atomic>

static std::unique_ptr<KXDialogs> sharedDialogs;
static std::atomic<bool> isQuitting = false; // nobody will answer any more

KXDialogs& KXDialogs::shared()
{
    Q_ASSERT(sharedDialogs);
    return *sharedDialogs;
}

void KXDialogs::setShared(std::unique_ptr<KXDialogs> dialogs)
{
    static const auto connection = QObject::connect(
        QCoreApplication::instance(), &QCoreApplication::aboutToQuit, [] { isQuitting = true; });
    sharedDialogs = std::move(dialogs);
    isQuitting = false;
}

KXAlertAnswer KXDialogs::alertFromWorker(const KXAlert& alert)
{
    Q_ASSERT(!isMainThread());
    if (isQuitting)
        return {};

    struct Question {
        KXAlertAnswer answer;
        QSemaphore isAnswered;
    };
    const auto question = std::make_shared<Question>();
    performMainThreadBlock([=] {
        shared().alert(alert, nullptr, [question](KXAlertAnswer answer) {
            question->answer = answer;
            question->isAnswered.release();
        });
    });
    // The main loop may end with the question still in it, and then nothing wakes this thread.
    while (!question->isAnswered.tryAcquire(1, 50)) {
        if (isQuitting)
            return {};
    }
    return question->answer;
}
