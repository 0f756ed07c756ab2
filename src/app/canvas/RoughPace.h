#pragma once

// While a hand moves a slider, at least 30 pictures a second are to be seen. Where renderings take
// longer, the next ones get fewer pixels, until the hand rests.
class RoughPace {
public:
    double scale() const { return m_scale; } // of the sides of the next rendering; 1 at first

    void didRender(double seconds)
    {
        m_slowOnes = seconds > 0.03 ? m_slowOnes + 1 : 0;
        // The first of a movement is always slow: it finds what stays the same.
        const bool isFarTooSlow = m_slowOnes > 1 && seconds > 0.06;
        if ((m_slowOnes < 3 && !isFarTooSlow) || m_scale <= smallestScale)
            return;
        m_scale = isFarTooSlow ? smallestScale : m_scale - 0.25;
        m_slowOnes = 0;
    }

private:
    static constexpr double smallestScale = 0.5;

    double m_scale = 1;
    int m_slowOnes = 0; // in a row
};
