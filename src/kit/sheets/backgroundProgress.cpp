#include "sheets/KXProgress.h"
#include "sheets/KXProgressBarProtocol.h"
#include "sheets/WindowProgress.h"
#include "time/KXDelayedCall.h"
#include "time/threads.h"

#include <atomic>

// Only on the main thread.
static QList<KXProgressBarProtocol*> bars;
static bool isSimulationStopped = false;

static std::atomic<bool> isActive = false;
static std::atomic<qint64> count = 0, shownCount = 0, maximum = 0;

static void setProgressOfBars(double progress)
{
    for (KXProgressBarProtocol* bar : bars)
        bar->setProgress(progress);
}

KXProgressBarProtocol::~KXProgressBarProtocol() { bars.removeOne(this); }

void KXProgress::registerBackgroundProgressBar(KXProgressBarProtocol* bar)
{
    performMainThreadBlock([bar] {
        endBackgroundProgress();
        bars << bar;
    });
}

void KXProgress::beginBackgroundProgress()
{
    performMainThreadBlock([] {
        if (WindowProgress::isAnyActive())
            return;
        isSimulationStopped = false;
        isActive = true;
        for (KXProgressBarProtocol* bar : bars)
            bar->startProgress();
    });
}

void KXProgress::endBackgroundProgress()
{
    performMainThreadBlock([] {
        if (!isActive.exchange(false))
            return;
        isSimulationStopped = false;
        for (KXProgressBarProtocol* bar : bars) {
            bar->stopProgress();
            bar->setProgress(0);
        }
    });
}

void KXProgress::setBackgroundProgress(double progress)
{
    performMainThreadBlock([progress] {
        if (isActive)
            setProgressOfBars(progress);
    });
}

bool KXProgress::isBackgroundProgressActive() { return isActive; }

void KXProgress::setSimulativeEndlessBackgroundProgress(double amount, double seconds)
{
    performMainThreadBlock([=] {
        if (isSimulationStopped)
            return;
        for (KXProgressBarProtocol* bar : bars)
            bar->setProgress(bar->progress() + amount / 10);
        callLater(seconds,
            [=] { setSimulativeEndlessBackgroundProgress(amount - amount / 10, seconds); });
    });
}

void KXProgress::prepareForSimulativeBackgroudProgress()
{
    performMainThreadBlock([] { isSimulationStopped = false; });
}

void KXProgress::stopSimulativeBackgroundProgress()
{
    performMainThreadBlock([] { isSimulationStopped = true; });
}

void KXProgressUpdate(qint64 delta)
{
    const qint64 now = count += delta;
    qint64 shown = shownCount;
    if (100 * (now - shown) > maximum && shownCount.compare_exchange_strong(shown, now))
        performMainThreadBlock([] {
            if (maximum > 0)
                setProgressOfBars(double(count) / double(maximum));
        });
}

void KXProgressReset() { count = shownCount = 0; }

void KXProgressSetMax(qint64 value) { maximum = value; }

qint64 KXProgressGet() { return count; }

qint64 KXProgressGetMax() { return maximum; }
