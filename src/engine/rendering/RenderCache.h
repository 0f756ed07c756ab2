#pragma once

#include "effects/Effect.h"

#include <any>
#include <list>
#include <memory>
#include <mutex>
#include <unordered_map>

// Keeps intermediate results by the key of everything that led to them, up to a number of bytes;
// what was not used for longest goes first. For any thread.
class RenderCache {
public:
    explicit RenderCache(size_t byteLimit);

    // Null when there is nothing of this key.
    template <class T> std::shared_ptr<const T> find(quint64 key)
    {
        const std::any found = lookUp(key);
        const auto* value = std::any_cast<std::shared_ptr<const T>>(&found);
        return value ? *value : nullptr;
    }
    template <class T> void keep(quint64 key, std::shared_ptr<const T> value, size_t bytes)
    {
        keepAny(key, std::move(value), bytes);
    }

    void forget(quint64 key); // frees the memory for later results
    void clear();
    void setByteLimit(size_t byteLimit);

private:
    struct Entry {
        quint64 key = 0;
        std::any value;
        size_t bytes = 0;
    };

    std::any lookUp(quint64 key);
    void keepAny(quint64 key, std::any value, size_t bytes);
    void drop(quint64 key);
    void makeRoom();

    std::mutex m_lock;
    size_t m_byteLimit;
    size_t m_bytes = 0;
    std::list<Entry> m_entries; // last used first
    std::unordered_map<quint64, std::list<Entry>::iterator> m_places;
};
