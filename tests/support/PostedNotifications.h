#pragma once

#include "notifications/KXObservers.h"

#include <QStringList>

// Keeps the names of what an object posts, in order, as far as they are listed here.
class PostedNotifications {
public:
    PostedNotifications(KXSender object, const QStringList& names)
    {
        for (const QString& name : names)
            m_observers.add(name, object, [this, name] { m_posted << name; });
    }

    QStringList take() { return std::exchange(m_posted, {}); }

private:
    QStringList m_posted;
    KXObservers m_observers;
};
