#include "models/KXAbstractModel.h"

#include <algorithm>

KXModelObserver::~KXModelObserver()
{
    for (const auto& link : m_links)
        link->observer = nullptr;
}

KXAbstractModel::~KXAbstractModel()
{
    for (const auto& link : *m_links)
        link->observer = nullptr;
}

void KXAbstractModel::addObserver(KXModelObserver* observer)
{
    const auto isHis = [observer](const auto& link) { return link->observer == observer; };
    if (!observer || std::ranges::any_of(*m_links, isHis))
        return;
    const auto link = std::make_shared<Link>(observer);
    m_links->push_back(link);
    std::erase_if(observer->m_links, [](const auto& old) { return !old->observer; });
    observer->m_links.push_back(link);
}

void KXAbstractModel::removeObserver(KXModelObserver* observer)
{
    for (const auto& link : *m_links) {
        if (link->observer == observer)
            link->observer = nullptr;
    }
    std::erase_if(*m_links, [](const auto& link) { return !link->observer; });
}

void KXAbstractModel::notifyAboutChanges()
{
    notify([this](KXModelObserver* observer) { observer->handleChangesWith(this); });
}

void KXAbstractModel::notify(std::function<void(KXModelObserver*)> tell)
{
    if (!isMainThread()) {
        performMainThreadBlock([this, tell = std::move(tell), alive = std::weak_ptr(m_links)] {
            if (!alive.expired())
                notify(tell);
        });
        return;
    }
    const auto present = *m_links; // a cut link also says that this model has ended
    for (const auto& link : present) {
        if (link->observer)
            tell(link->observer);
    }
}
