#pragma once

#include "light/Color.h"

// Makes colors stronger or calmer. Amounts are -1 to 1. Saturation holds back where a color is
// strong already; vibrance is for pale colors, and spares skin.
class Colorfulness {
public:
    Colorfulness(float saturation, float vibrance)
        : m_stronger(std::max(saturation, 0.f))
        , m_calmer(std::min(saturation, 0.f))
        , m_livelier(std::max(0.9f * vibrance, 0.f))
        , m_duller(std::min(0.9f * vibrance, 0.f))
    {
    }

    OKLab operator()(OKLab color) const
    {
        const float factor = factorFor(color.chroma(), color.hue());
        return {color.l, color.a * factor, color.b * factor};
    }

private:
    float factorFor(float chroma, float hue) const
    {
        const auto square = [](float x) { return x * x; };
        const float pale = fastExp(-square(chroma / 0.13f));
        const float skin = fastExp(-square((hue - 43) / 24)); // from ruddy to sallow
        return (1 + m_calmer + m_stronger / (1 + square(chroma / 0.22f)))
            * (1 + m_livelier * pale * (1 - 0.65f * skin) + m_duller * (1 - pale / 2));
    }

    float m_stronger, m_calmer, m_livelier, m_duller;
};
