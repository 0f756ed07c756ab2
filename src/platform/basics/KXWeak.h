#pragma once

#include <memory>

// A std::weak_ptr that reads like a pointer. Test it before reading through it.
template <class T> class KXWeak : public std::weak_ptr<T> {
public:
    using std::weak_ptr<T>::weak_ptr;

    std::shared_ptr<T> operator->() const { return this->lock(); }
    T& operator*() const { return *this->lock(); }
    explicit operator bool() const { return !this->expired(); }
};
