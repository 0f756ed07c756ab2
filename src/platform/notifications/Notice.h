#pragma once

#include <QString>

// The name of a notification that tells a value with each post:
//     inline constexpr Notice<bool> kKXTopbarCompareNotification{"kKXTopbarCompareNotification"};
// Where only the name matters, in lists and for observers who take nothing, it reads as such.
template <class Value> struct Notice {
    const char* name;

    operator QString() const { return name; }
};
