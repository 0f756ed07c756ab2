#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QTimer>

#include <functional>
#include <map>
#include <memory>

// All calls that wait for their time. One timer wakes the schedule for the earliest.
class Schedule : public QObject {
public:
    using Call = std::function<void()>;

    static Schedule& shared();

    double now() const;
    std::shared_ptr<Call> add(double seconds, Call call);
    void remove(const std::shared_ptr<Call>& call);

    void stopTime();
    void continueTime();
    void advance(double seconds);

private:
    Schedule();
    Call takeDue(double time, quint64 beforeNumber); // empty when none is
    void callDue();
    void wakeForEarliest();

    QElapsedTimer m_clock;
    double m_offset = 0; // seconds to add to the clock
    bool m_isStopped = false;
    QTimer m_timer;
    std::map<std::pair<double, quint64>, std::shared_ptr<Call>> m_calls; // by time, then by number
    quint64 m_nextNumber = 0;
};
