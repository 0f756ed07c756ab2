#pragma once

#include "light/Color.h"

#include <array>
#include <functional>

// A smooth factor that depends on how far light is from the center of the lens, in halves of the
// picture's diagonal. Kept as a polynomial, which is fast for whole rows of pixels.
struct RadialCurve {
    static constexpr float furthest = 1.2f; // beyond it the factor stays

    std::array<float, 8> shares = {1}; // of 1, r, r²…

    // Through these factors, good to a hundredth of a pixel for what lenses do.
    static RadialCurve fitted(const std::function<double(double radius)>& factor);

    float at(float radius) const
    {
        const float r = std::min(radius, furthest);
        float sum = shares.back();
        for (int i = int(shares.size()) - 2; i >= 0; --i)
            sum = sum * r + shares[i];
        return sum;
    }
};
