#include "notifications/KXObservers.h"

#include "time/threads.h"

#include <QHash>

struct KXObservers::Observation {
    QString name;
    KXSender object;
    KXNotificationHandler handler;
    bool hasEnded = false;
};

namespace {

template <class Observation>
using Observations = QHash<QString, std::vector<std::shared_ptr<Observation>>>;

// By name, in order of registration. Never deleted: static observers may end later.
template <class Observation> Observations<Observation>& observations()
{
    static auto* all = new Observations<Observation>;
    return *all;
}

} // namespace

void postNotification(const KXNotification& notification)
{
    if (!isMainThread()) {
        performMainThreadBlock([=] { postNotification(notification); });
        return;
    }
    // A copy, which also keeps a handler alive that removes itself.
    const auto present = observations<KXObservers::Observation>().value(notification.name);
    for (const auto& observation : present) {
        if (!observation->hasEnded
            && (observation->object.isAny() || observation->object == notification.object))
            observation->handler(notification);
    }
}

KXObservers::~KXObservers() { clear(); }

void KXObservers::add(const QString& name, KXSender object, KXNotificationHandler handler)
{
    auto observation = std::make_shared<Observation>(name, std::move(object), std::move(handler));
    observations<Observation>()[name].push_back(observation);
    m_observations.push_back(std::move(observation));
}

void KXObservers::remove(const QString& name, KXSender object)
{
    std::erase_if(m_observations, [&](const std::shared_ptr<Observation>& observation) {
        if (observation->name != name || !(object.isAny() || observation->object == object))
            return false;
        observation->hasEnded = true;
        std::erase(observations<Observation>()[name], observation);
        return true;
    });
}

void KXObservers::clear()
{
    while (!m_observations.empty())
        remove(QString(m_observations.back()->name));
}
