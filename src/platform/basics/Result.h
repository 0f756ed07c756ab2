#pragma once

#include <QString>

#include <tl/expected.hpp>

#include <variant>

// Why something did not work, as a text for the photographer.
struct Failure {
    QString text;
};

// A value, or the reason why there is none.
template <class T = std::monostate> class [[nodiscard]] Result : public tl::expected<T, Failure> {
public:
    using tl::expected<T, Failure>::expected;
    Result() = default;
    Result(Failure failure)
        : tl::expected<T, Failure>(tl::unexpect, std::move(failure))
    {
    }
};
