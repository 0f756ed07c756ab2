#include "animation/KXAnimation.h"

#include <QEasingCurve>

static const double secondsPerFrame = 1.0 / 60;

KXAnimation::~KXAnimation() { stop(); }

void KXAnimation::start(
    double seconds, std::function<void(double)> step, std::function<void(bool)> completion)
{
    stop();
    m_run = std::make_shared<Run>(currentTime(), seconds, std::move(step), std::move(completion));
    m_nextFrame.start(0, [this] { showFrame(); });
}

void KXAnimation::stop()
{
    if (isRunning())
        end(false);
}

bool KXAnimation::isRunning() const { return m_run != nullptr; }

void KXAnimation::showFrame()
{
    const auto run = m_run;
    const double elapsed = currentTime() - run->beginning;
    const bool isLast = elapsed >= run->seconds - 1e-6; // sums of frames are not exact
    if (isLast)
        end(true);
    else
        m_nextFrame.start(secondsPerFrame, [this] { showFrame(); });

    // Last, because the step may start this animation anew or end its owner.
    static const QEasingCurve ease(QEasingCurve::InOutSine);
    run->step(isLast ? 1 : ease.valueForProgress(elapsed / run->seconds));
}

void KXAnimation::end(bool finished)
{
    const auto run = std::exchange(m_run, nullptr);
    m_nextFrame.cancel();
    if (run->completion)
        callLater(0, [run, finished] { run->completion(finished); });
}
