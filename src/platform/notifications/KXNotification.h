#pragma once

#include "notifications/KXSender.h"
#include "notifications/Notice.h"

#include <any>
#include <concepts>

// Becomes a value of this type without loss: no number and no pointer passes for a flag.
template <class Told, class Value>
concept Becomes = std::convertible_to<Told, Value> && requires(Told&& told)
{
    Value{std::forward<Told>(told)};
};

// One post: whose news it is, and what a notice tells with it.
struct KXNotification {
    KXNotification(const char* postedName, KXSender sender)
        : name(postedName)
        , object(std::move(sender))
    {
    }
    template <class Value, Becomes<Value> Told = Value>
    KXNotification(const Notice<Value>& notice, KXSender sender, Told&& told)
        : name(notice)
        , object(std::move(sender))
        , value(Value(std::forward<Told>(told)))
    {
    }

    QString name;
    KXSender object;
    std::any value; // its observers get it as what it is
};

// Tells every observer before it returns, in the order in which they registered. From a worker the
// post is handed to the main thread.
void postNotification(const KXNotification& notification);

inline void postNotificationName(const char* name, KXSender object = {})
{
    postNotification({name, std::move(object)});
}
template <class Value, Becomes<Value> Told = Value>
void postNotificationName(const Notice<Value>& notice, KXSender object, Told&& told)
{
    postNotification({notice, std::move(object), std::forward<Told>(told)});
}
