#pragma once

#include "notifications/KXNotification.h"

#include <functional>
#include <memory>
#include <vector>

// The observations of one owner, as its member m_observers; they end with it.
class KXObservers {
public:
    KXObservers() = default;
    ~KXObservers();
    KXObservers(const KXObservers&) = delete;
    KXObservers& operator=(const KXObservers&) = delete;

    // Calls f() or f(const KXNotification&) for each post by this object, without one for each post
    // of that name. Adding again calls twice: who refreshes removes first.
    template <class F> void add(const QString& name, KXSender object, F f)
    {
        if constexpr (std::is_invocable_v<F&, const KXNotification&>)
            addHandler(name, std::move(object), std::move(f));
        else
            addHandler(name, std::move(object),
                [f = std::move(f)](const KXNotification&) mutable { f(); });
    }

    void remove(const QString& name, KXSender object = {}); // without an object: of every sender
    void clear();

private:
    struct Observation;
    friend void postNotificationName(const QString&, KXSender, const QVariantMap&);

    void addHandler(
        const QString& name, KXSender object, std::function<void(const KXNotification&)> handler);

    std::vector<std::shared_ptr<Observation>> m_observations;
};

// One observation as a record, for controllers that list what they want to hear.
struct KXNotificationObserver {
    QString notificationKey;
    KXSender notificaitonObject;
    std::function<void(const KXNotification&)> handler;
};
