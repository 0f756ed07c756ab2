#include "layers/PictureChange.h"

#include "layers/LayerOwner.h"
#include "time/threads.h"

thread_local PictureChange* PictureChange::s_outermost = nullptr;

PictureChange::PictureChange(LayerOwner* owner, std::optional<Step> step)
    : m_owner(owner)
    , m_step(std::move(step))
    , m_outermost(s_outermost ? s_outermost : this)
{
    s_outermost = m_outermost;
}

PictureChange::~PictureChange()
{
    if (m_outermost != this)
        return;
    s_outermost = nullptr; // observers may change something again
    for (const KXNotification& notification : m_notices)
        postNotification(notification);
    if (m_hasBegun && m_step->isVisible)
        m_owner->didChange(m_step->stateChange);
}

void PictureChange::begin()
{
    PictureChange& change = *m_outermost;
    if (change.m_hasBegun || !change.m_step || !change.m_owner)
        return;
    change.m_hasBegun = true;
    if (!change.m_step->name.isEmpty())
        change.m_owner->willChange(change.m_step->name, change.m_step->joinKey);
    change.m_owner->forgetSnapshot();
}

void PictureChange::post(const KXNotification& notification)
{
    // What a worker fills is held by nobody else yet: there is no one to tell.
    if (isMainThread() && (!m_owner || m_owner->postsNotices()))
        m_outermost->m_notices.push_back(notification);
}
