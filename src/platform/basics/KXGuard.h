#pragma once

#include <concepts>
#include <memory>
#include <utility>

// Keeps callbacks from outliving their owner. As a member named m_guard it wraps a function, which
// does nothing any more once the owner has ended.
class KXGuard {
public:
    KXGuard() = default;
    KXGuard(const KXGuard&) { } // a copied owner lives a life of its own
    KXGuard& operator=(const KXGuard&) { return *this; }

    template <class F> auto operator()(F f) const
    {
        return [ alive = std::weak_ptr<int>(m_alive), f = std::move(f) ](
            auto&&... arguments) mutable requires std::invocable<F&, decltype(arguments)...>
        {
            if (!alive.expired())
                f(std::forward<decltype(arguments)>(arguments)...);
        };
    }

private:
    std::shared_ptr<int> m_alive = std::make_shared<int>();
};
