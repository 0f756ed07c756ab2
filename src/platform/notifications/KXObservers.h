#pragma once

#include "notifications/KXNotification.h"

#include <functional>
#include <memory>
#include <vector>

// Becomes a value of this type and nothing else: no handler takes a number for a flag.
template <class Value> struct Exactly {
    template <std::same_as<Value> T> operator T() const;
};
template <class F, class Value>
concept HandlerOf = std::invocable<F&, Exactly<Value>>;

// What a post calls: f() or f(const KXNotification&), for a notice also f(const Value&).
class KXNotificationHandler {
public:
    template <class F>
    requires std::invocable<F&> || std::invocable<F&, const KXNotification&> KXNotificationHandler(
        F f)
    {
        if constexpr (std::is_invocable_v<F&, const KXNotification&>)
            m_call = std::move(f);
        else
            m_call = [f = std::move(f)](const KXNotification&) mutable { f(); };
    }
    template <class Value, HandlerOf<Value> F>
    KXNotificationHandler(const Notice<Value>&, F f)
        : m_call([f = std::move(f)](const KXNotification& notification) mutable {
            if (const auto* value = std::any_cast<Value>(&notification.value))
                f(*value);
        })
    {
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

    // Calls the handler for each post by this object; without an object, for each post of that
    // name. Each call adds one more observation, so whoever refreshes removes first.
    void add(const QString& name, KXSender object, KXNotificationHandler handler);
    template <class Value, HandlerOf<Value> F>
    void add(const Notice<Value>& notice, KXSender object, F handler)
    {
        add(QString(notice), std::move(object), {notice, std::move(handler)});
    }

    void remove(const QString& name, KXSender object = {}); // without an object: of every sender
    void clear();

private:
    struct Observation;
    friend void postNotification(const KXNotification&);

    std::vector<std::shared_ptr<Observation>> m_observations;
};

// One observation as a record, for controllers that list what they want to hear.
struct KXNotificationObserver {
    KXNotificationObserver(const QString& name, KXSender object, KXNotificationHandler f)
        : notificationKey(name)
        , notificaitonObject(std::move(object))
        , handler(std::move(f))
    {
    }
    template <class Value, HandlerOf<Value> F>
    KXNotificationObserver(const Notice<Value>& notice, KXSender object, F f)
        : KXNotificationObserver(
            QString(notice), std::move(object), KXNotificationHandler(notice, std::move(f)))
    {
    }

    QString notificationKey;
    KXSender notificaitonObject;
    KXNotificationHandler handler;
};
