// The window as seen from a point in the room: picks directions evenly over it.
// After "An Area-Preserving Parametrization for Spherical Rectangles", Urena et al., 2013.
#pragma once

#include "Scene.h"

#include <algorithm>

// Turns a window into the solid angle it fills as seen from one point, and draws unit directions
// evenly over that angle. The constructor works out all that depends on the point, so each point
// needs its own object. After that, pick draws a direction with likelihood 1 / size(), and shows
// tells whether a direction found in another way passes through the same window.
class Portal {
public:
    Portal(const Window& window, vec3 from)
        : m_right(glm::normalize(window.right))
        , m_up(glm::normalize(window.up))
        , m_out(glm::cross(m_up, m_right))
    {
        const vec3 corner = window.corner - from;
        // A point in or behind the window's plane counts as just in front of it, which keeps m_z
        // positive.
        m_z = std::max(1e-4f, glm::dot(corner, m_out));
        m_x0 = glm::dot(corner, m_right);
        m_x1 = m_x0 + glm::length(window.right);
        m_y0 = glm::dot(corner, m_up);
        m_y1 = m_y0 + glm::length(window.up);
        const auto slope = [z2 = m_z * m_z](float a) { return a / std::sqrt(z2 + a * a); };
        m_bottom = -slope(m_y0);
        m_top = slope(m_y1);
        const float left = -slope(m_x0), right = slope(m_x1);
        m_start = 2 * float(M_PI) - std::acos(-m_top * left) - std::acos(-left * m_bottom);
        // A window of 2 by 2 seen from 1 in front of its middle gives 4 * acos(-0.5) - 2 * pi =
        // 2.09, a sixth of the sphere.
        m_size
            = std::max(1e-5f, std::acos(-m_bottom * right) + std::acos(-right * m_top) - m_start);
    }

    float size() const { return m_size; } // solid angle

    bool shows(vec3 direction) const
    {
        const float z = glm::dot(direction, m_out);
        const float x = glm::dot(direction, m_right) * m_z, y = glm::dot(direction, m_up) * m_z;
        // The edges are multiplied by z instead of dividing by it; this keeps the comparisons the
        // right way round only for z > 0.
        return z > 0 && x > m_x0 * z && x < m_x1 * z && y > m_y0 * z && y < m_y1 * z;
    }

    vec3 pick(vec2 random) const
    {
        const float angle = random.x * m_size + m_start;
        const float f = (std::cos(angle) * m_bottom - m_top) / std::sin(angle);
        const float cosine = std::copysign(1 / std::sqrt(f * f + m_bottom * m_bottom), f);
        const float sine = std::sqrt(std::max(1e-9f, 1 - cosine * cosine));
        const float x = glm::clamp(cosine * m_z / sine, m_x0, m_x1);
        const float d2 = x * x + m_z * m_z;
        const float h = glm::mix(
            m_y0 / std::sqrt(d2 + m_y0 * m_y0), m_y1 / std::sqrt(d2 + m_y1 * m_y1), random.y);
        const float y = h * std::sqrt(d2 / std::max(1e-6f, 1 - h * h));
        return glm::normalize(x * m_right + y * m_up + m_z * m_out);
    }

private:
    // m_out is computed from the other two, so it must stay declared after them.
    vec3 m_right, m_up, m_out;
    float m_x0, m_x1, m_y0, m_y1, m_z, m_bottom, m_top, m_start, m_size;
};
