#include "time/Schedule.h"

#include "time/KXDelayedCall.h"
#include "time/KXTestClock.h"

#include <cmath>
#include <limits>

Schedule& Schedule::shared()
{
    static auto* schedule = new Schedule; // never deleted: static owners may cancel later
    return *schedule;
}

Schedule::Schedule()
{
    m_clock.start();
    m_timer.setSingleShot(true);
    m_timer.setTimerType(Qt::PreciseTimer);
    connect(&m_timer, &QTimer::timeout, this, &Schedule::callDue);
}

double Schedule::now() const
{
    return m_isStopped ? m_offset : m_offset + double(m_clock.nsecsElapsed()) / 1e9;
}

std::shared_ptr<Schedule::Call> Schedule::add(double seconds, Call call)
{
    auto shared = std::make_shared<Call>(std::move(call));
    m_calls.emplace(std::pair(now() + std::max(0.0, seconds), m_nextNumber++), shared);
    wakeForEarliest();
    return shared;
}

void Schedule::remove(const std::shared_ptr<Call>& call)
{
    std::erase_if(m_calls, [&](const auto& entry) { return entry.second == call; });
}

Schedule::Call Schedule::takeDue(double time, quint64 beforeNumber)
{
    const auto earliest = m_calls.begin();
    if (earliest == m_calls.end() || earliest->first.first > time
        || earliest->first.second >= beforeNumber)
        return {};
    Call call = std::move(*earliest->second);
    m_calls.erase(earliest);
    return call;
}

void Schedule::callDue()
{
    // Calls that are added now wait for the next turn, else one that repeats itself would block.
    const double time = now();
    const quint64 beforeNumber = m_nextNumber;
    while (const Call call = m_isStopped ? Call() : takeDue(time, beforeNumber)) {
        wakeForEarliest(); // the call may open a menu, whose loop serves the others
        call();
    }
    wakeForEarliest();
}

void Schedule::wakeForEarliest()
{
    if (m_isStopped || m_calls.empty())
        return m_timer.stop();
    const double seconds = m_calls.begin()->first.first - now();
    m_timer.start(int(std::clamp(std::ceil(seconds * 1000), 0.0, 1e9)));
}

void Schedule::stopTime()
{
    m_offset = now();
    m_isStopped = true;
    m_timer.stop();
}

void Schedule::continueTime()
{
    m_isStopped = false;
    m_clock.restart();
    wakeForEarliest();
}

void Schedule::advance(double seconds)
{
    const double end = m_offset + seconds;
    const double rounded = end + 1e-9; // 0.2 and 0.3 seconds are 0.5, whenever they begin
    while (!m_calls.empty() && m_calls.begin()->first.first <= rounded) {
        m_offset = std::max(m_offset, m_calls.begin()->first.first);
        takeDue(rounded, std::numeric_limits<quint64>::max())();
    }
    m_offset = end;
}

double currentTime() { return Schedule::shared().now(); }

void callLater(double seconds, std::function<void()> f)
{
    Schedule::shared().add(seconds, std::move(f));
}

KXDelayedCall::~KXDelayedCall() { cancel(); }

void KXDelayedCall::start(double seconds, std::function<void()> f)
{
    cancel();
    m_call = Schedule::shared().add(seconds, std::move(f));
}

void KXDelayedCall::cancel()
{
    if (const auto call = m_call.lock())
        Schedule::shared().remove(call);
    m_call.reset();
}

bool KXDelayedCall::isPending() const { return !m_call.expired(); }

KXTestClock::KXTestClock() { Schedule::shared().stopTime(); }

KXTestClock::~KXTestClock() { Schedule::shared().continueTime(); }

void KXTestClock::advance(double seconds) { Schedule::shared().advance(seconds); }
