#pragma once

#include "notifications/KXNotification.h"

#include <functional>
#include <memory>
#include <vector>

// What a post calls: f() or f(const KXNotification&).
class KXNotificationHandler {
public:
    template <class F> KXNotificationHandler(F f)
    {
        if constexpr (std::is_invocable_v<F&, const KXNotification&>)
            m_call = std::move(f);
        else
            m_call = [f = std::move(f)](const KXNotification&) mutable { f(); };
    }

    void operator()(const KXNotification& notification) const { m_call(notification); }

private:
    std::function<void(const KXNotification&)> m_call;
};

// The observations of one owner, as its member m_observers; they end with it.
class KXObservers {
public:
    KXObservers() = default;
    ~KXObservers();
    KXObservers(const KXObservers&) = delete;
    KXObservers& operator=(const KXObservers&) = delete;

    // Calls the handler for each post by this object; without an object, for each post of that name.
    // Each call adds one more observation, so whoever refreshes removes first.
    void add(const QString& name, KXSender object, KXNotificationHandler handler);

    void remove(const QString& name, KXSender object = {}); // without an object: of every sender
    void clear();

private:
    struct Observation;
    friend void postNotificationName(const QString&, KXSender, const QVariantMap&);

    std::vector<std::shared_ptr<Observation>> m_observations;
};

// One observation as a record, for controllers that list what they want to hear.
struct KXNotificationObserver {
    QString notificationKey;
    KXSender notificaitonObject;
    KXNotificationHandler handler;
};
