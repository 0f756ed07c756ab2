#include "rendering/RenderCache.h"

RenderCache::RenderCache(size_t byteLimit)
    : m_byteLimit(byteLimit)
{
}

void RenderCache::clear()
{
    const std::lock_guard guard(m_lock);
    m_places.clear();
    m_entries.clear();
    m_bytes = 0;
}

void RenderCache::setByteLimit(size_t byteLimit)
{
    const std::lock_guard guard(m_lock);
    m_byteLimit = byteLimit;
    makeRoom();
}

std::any RenderCache::lookUp(quint64 key)
{
    const std::lock_guard guard(m_lock);
    const auto found = m_places.find(key);
    if (found == m_places.end())
        return {};
    m_entries.splice(m_entries.begin(), m_entries, found->second);
    return found->second->value;
}

void RenderCache::forget(quint64 key)
{
    const std::lock_guard guard(m_lock);
    drop(key);
}

void RenderCache::drop(quint64 key)
{
    if (const auto old = m_places.find(key); old != m_places.end()) {
        m_bytes -= old->second->bytes;
        m_entries.erase(old->second);
        m_places.erase(old);
    }
}

void RenderCache::keepAny(quint64 key, std::any value, size_t bytes)
{
    const std::lock_guard guard(m_lock);
    drop(key);
    m_entries.push_front({key, std::move(value), bytes});
    m_places[key] = m_entries.begin();
    m_bytes += bytes;
    makeRoom();
}

void RenderCache::makeRoom()
{
    while (m_bytes > m_byteLimit && m_entries.size() > 1) {
        m_bytes -= m_entries.back().bytes;
        m_places.erase(m_entries.back().key);
        m_entries.pop_back();
    }
}
