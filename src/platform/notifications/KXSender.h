#pragma once

#include <memory>
#include <type_traits>

// The object that a notification speaks of. Any kind of pointer will do; pointers to different
// bases of one object are equal. Without an object it stands for any sender.
class KXSender {
public:
    KXSender() = default;

    template <class Pointer> KXSender(const Pointer& pointer)
    {
        if constexpr (requires { pointer.lock(); }) {
            const auto object = pointer.lock();
            *this = KXSender(object);
            m_hasEnded = !object && !isEmpty(pointer);
        } else if constexpr (std::is_pointer_v<Pointer> || std::is_null_pointer_v<Pointer>) {
            m_address = wholeObject(pointer);
        } else {
            m_address = wholeObject(pointer.get());
            if constexpr (std::is_constructible_v<std::weak_ptr<const void>, const Pointer&>) {
                m_life = pointer;
                m_isShared = m_address != nullptr;
            }
        }
    }

    bool isAny() const { return !m_address && !m_hasEnded; }

    // An ended object equals nothing, not even a new one at its address.
    bool operator==(const KXSender& other) const
    {
        return m_address == other.m_address && isAlive() && other.isAlive();
    }

private:
    template <class T> static const void* wholeObject(T* object)
    {
        if constexpr (std::is_polymorphic_v<T>)
            return dynamic_cast<const void*>(object);
        else
            return object;
    }
    static const void* wholeObject(std::nullptr_t) { return nullptr; }

    template <class T> static bool isEmpty(const std::weak_ptr<T>& pointer)
    {
        const std::weak_ptr<T> empty;
        return !pointer.owner_before(empty) && !empty.owner_before(pointer);
    }

    bool isAlive() const { return !m_hasEnded && !(m_isShared && m_life.expired()); }

    const void* m_address = nullptr;
    std::weak_ptr<const void> m_life;
    bool m_isShared = false;
    bool m_hasEnded = false;
};
