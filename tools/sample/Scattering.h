// How a surface scatters light: a rough reflection over a color, some of it shining through.
#pragma once

#include "Scene.h"

#include <algorithm>

// Works out how much light a surface point sends to the eye, and picks directions in which to look
// for that light. Frame turns directions into axes where the normal is z, and Scattering does its
// sums there. pick chooses between the mirroring and the scattering part by m_mirrorShare, and
// likelihood weighs both parts with the same share. A change to the way pick draws must therefore
// be made in likelihood too, or the weights no longer fit. Normals and directions must have unit
// length.
struct Frame { // z is the normal
    // The helper axis changes for normals close to y, where the cross product would shrink towards
    // zero. x needs z and y needs both, so the order of declaration matters.
    explicit Frame(vec3 normal)
        : z(normal)
        , x(glm::normalize(glm::cross(std::abs(z.y) < 0.9f ? vec3(0, 1, 0) : vec3(1, 0, 0), z)))
        , y(glm::cross(z, x))
    {
    }
    vec3 in(vec3 v) const { return {glm::dot(v, x), glm::dot(v, y), glm::dot(v, z)}; }
    vec3 out(vec3 v) const { return v.x * x + v.y * y + v.z * z; }

    vec3 z, x, y;
};

class Scattering {
public:
    Scattering(const Surface& surface, vec3 normal, vec3 toEye)
        : m_surface(surface)
        , m_frame(normal)
        , m_eye(m_frame.in(toEye))
        , m_alpha(std::max(0.0025f, surface.roughness * surface.roughness))
        , m_mirror(glm::mix(vec3(0.04f * surface.gloss), surface.color, surface.metal))
    {
        // Keeps the divisions by m_eye.z finite when the eye looks along the surface or from
        // behind.
        m_eye.z = std::max(m_eye.z, 1e-3f);
        const float mirrored = brightness(fresnel(m_eye.z));
        const float scattered = brightness(surface.color) * (1 - surface.metal);
        // A gray of 0.5 with full gloss, seen straight on, gives 0.04 / 0.54 = 0.07, raised to 0.1
        // so that reflections still get their samples.
        m_mirrorShare = glm::clamp(mirrored / (mirrored + scattered + 1e-4f), 0.1f, 1.0f);
    }

    // Light from a direction that reaches the eye, with the cosine.
    vec3 toward(vec3 direction) const
    {
        const vec3 light = m_frame.in(direction);
        const vec3 body
            = m_surface.color * (1 - m_surface.metal) * (1.0f - fresnel(m_eye.z)) / float(M_PI);
        // Light from behind arrives only through the translucent share; -light.z is its cosine.
        if (light.z <= 0)
            return body * m_surface.translucent * -light.z;
        const vec3 half = glm::normalize(light + m_eye);
        const vec3 mirrored = fresnel(glm::dot(half, m_eye)) * facets(half.z) * shadowing(light.z)
            / (4 * m_eye.z * light.z);
        return (body * (1 - m_surface.translucent) + mirrored) * light.z;
    }

    float likelihood(vec3 direction) const // of being picked
    {
        const vec3 light = m_frame.in(direction);
        const float spread = (1 - m_mirrorShare) * std::abs(light.z) / float(M_PI);
        if (light.z <= 0)
            return spread * m_surface.translucent;
        const vec3 half = glm::normalize(light + m_eye);
        // The likelihood of the half vector, turned into one for the reflected direction by the 4
        // and the cosine to the eye.
        const float mirrored
            = facets(half.z) * half.z / (4 * std::max(1e-4f, glm::dot(half, m_eye)));
        return spread * (1 - m_surface.translucent) + m_mirrorShare * mirrored;
    }

    vec3 pick(float choice, vec2 random) const
    {
        const float angle = 2 * float(M_PI) * random.x;
        const vec3 around(std::cos(angle), std::sin(angle), 0);
        if (choice < m_mirrorShare) {
            // Draws half vectors as facets spreads them. With roughness 0.5, m_alpha is 0.25, and
            // random.y = 0.5 gives z2 = 0.94, a mirror tilted by 14 degrees.
            const float z2 = (1 - random.y) / (1 + (m_alpha * m_alpha - 1) * random.y);
            const vec3 half
                = around * std::sqrt(std::max(0.0f, 1 - z2)) + vec3(0, 0, std::sqrt(z2));
            // This can point below the surface. Without translucence both toward and likelihood
            // are then 0, so test before dividing.
            return m_frame.out(glm::reflect(-m_eye, half));
        }
        // Stretches the rest of choice to 0...1 again, so one number decides twice. A share of 1
        // never gets here, as choice stays below 1.
        const bool through = (choice - m_mirrorShare) / (1 - m_mirrorShare) < m_surface.translucent;
        const float z = std::sqrt(1 - random.y);
        return m_frame.out(around * std::sqrt(random.y) + vec3(0, 0, through ? -z : z));
    }

private:
    static float brightness(vec3 color) { return (color.x + color.y + color.z) / 3; }
    vec3 fresnel(float cosine) const
    {
        // The reflection grows towards grazing angles up to gloss + metal, at most 1, so a surface
        // without both reflects nothing at any angle.
        const float rest = std::pow(1 - glm::clamp(cosine, 0.0f, 1.0f), 5.0f);
        return m_mirror
            + (std::min(1.0f, m_surface.gloss + m_surface.metal) - m_mirror) * rest
            * (1 - 0.7f * m_surface.roughness);
    }
    float facets(float cosine) const // how many of the tiny mirrors look there
    {
        const float a2 = m_alpha * m_alpha;
        const float d = cosine * cosine * (a2 - 1) + 1;
        return a2 / (float(M_PI) * d * d);
    }
    float shadowing(float cosine) const
    {
        const auto side = [a2 = m_alpha * m_alpha](
                              float c) { return 2 * c / (c + std::sqrt(a2 + (1 - a2) * c * c)); };
        return side(cosine) * side(m_eye.z);
    }

    // Only a reference: the surface must outlive this object.
    const Surface& m_surface;
    Frame m_frame;
    vec3 m_eye;
    float m_alpha;
    vec3 m_mirror;
    float m_mirrorShare;
};
