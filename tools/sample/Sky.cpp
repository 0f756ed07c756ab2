/*
 * Paints the view out of the window once into a map of azimuth and elevation, then answers lookups
 * from it. For each pixel, outside starts with clouded sky or sea, lays the ridges over it from
 * far to near, and puts the boat on top. The sea and the haze on the hills take their color from
 * clearSky, so a change there carries through the whole picture. light reads the finished map,
 * while the sun's disk is kept out of it and comes from sunDisk.
 */
#include "Sky.h"

#include <algorithm>
#include <tbb/parallel_for.h>

static constexpr float kDegree = float(M_PI) / 180;
static constexpr float kLeft = -62, kRight = 62, kBottom = -26, kTop = 56; // degrees on the map
static constexpr float kSunAzimuth = 5.2f, kSunElevation = 3.9f;

// Azimuth 0 looks along -z, straight out of the window, and grows towards +x. The sun at 5.2 and
// 3.9 degrees gives about (0.090, 0.068, -0.994).
static vec3 directionAt(float azimuth, float elevation)
{
    const float a = azimuth * kDegree, e = elevation * kDegree;
    return {std::sin(a) * std::cos(e), std::sin(e), -std::cos(a) * std::cos(e)};
}

const vec3 Sky::toSun = directionAt(kSunAzimuth, kSunElevation);
const vec3 Sky::sunshine{4.2f, 2.1f, 0.85f};

static vec3 clearSky(float azimuth, float elevation)
{
    const vec3 direction = directionAt(azimuth, elevation);
    // Rounding can push the product of two unit vectors just past 1, where acos has no value;
    // hence the clamp.
    const float fromSun
        = std::acos(glm::clamp(glm::dot(direction, Sky::toSun), -1.0f, 1.0f)) / kDegree;
    const float aside = std::abs(azimuth - kSunAzimuth);
    // Below the horizon the colors by height stay those of the horizon; only the glow around the
    // sun goes on changing.
    const float height = std::max(elevation, 0.0f);
    const vec3 horizon = glm::mix(
        vec3(0.80f, 0.62f, 0.78f), vec3(2.5f, 1.10f, 0.40f), std::exp(-aside * aside / 500));
    const vec3 middle
        = glm::mix(vec3(0.42f, 0.56f, 0.98f), vec3(0.95f, 0.80f, 0.86f), std::exp(-aside / 25));
    const vec3 above(0.17f, 0.38f, 0.90f);
    vec3 color = glm::mix(above, middle, std::exp(-height * height / 90));
    // Laid over the mix before it: the horizon's share is 37% at 3.6 degrees and 6% at 10.
    color = glm::mix(color, horizon, std::exp(-height / 3.6f));
    color += vec3(3.2f, 1.5f, 0.45f) * std::exp(-fromSun / 2.6f);
    color += vec3(0.85f, 0.42f, 0.16f) * std::exp(-fromSun / 11);
    return color;
}

// How thick the clouds are where a look meets their layer.
static float cloudiness(vec2 p)
{
    const vec3 q(p.x * 0.9f, 3.1f, p.y * 1.5f);
    // Noise shifts the place where the next noise is read, which pulls the clouds into wisps. The
    // offsets 5 and 9 keep the two shifts from being equal.
    const vec3 drift(clouded(q * 0.7f + 5.0f, 3), 0, clouded(q * 0.7f + 9.0f, 3));
    const float shape = clouded(q + 0.9f * drift, 7, 0.55f);
    const float patches = clouded(q * 0.23f + 31.0f, 2);
    return smooth(0.02f, 0.75f, shape + 0.45f * patches);
}

static vec3 withClouds(vec3 sky, float azimuth, float elevation)
{
    if (elevation < 0.3f)
        return sky;
    const vec3 direction = directionAt(azimuth, elevation);
    // Where the look meets a flat layer overhead. The 0.06 keeps this finite near the horizon: at
    // 0.3 degrees the place is 13 away, straight up it is 0.
    const vec2 place = vec2(direction.x, direction.z) / (direction.y + 0.06f) * 0.85f;
    const float thick = cloudiness(place);
    if (thick <= 0)
        return sky;

    const vec2 sunward = glm::normalize(vec2(Sky::toSun.x, Sky::toSun.z));
    // Cloud lying between this place and the sun takes light away, so edges towards the sun are
    // lit and those behind thick cloud fall into shade.
    const float before
        = 0.5f * (cloudiness(place + sunward * 0.10f) + cloudiness(place + sunward * 0.25f));
    const float fromSun
        = std::acos(glm::clamp(glm::dot(direction, Sky::toSun), -1.0f, 1.0f)) / kDegree;
    const float near = std::exp(-fromSun / 16);
    const vec3 lit = glm::mix(vec3(1.75f, 0.78f, 0.62f), vec3(4.4f, 2.0f, 0.72f), near);
    const vec3 shaded = glm::mix(vec3(0.34f, 0.33f, 0.50f), vec3(1.05f, 0.50f, 0.38f), near);
    const vec3 cloud = glm::mix(shaded, lit, std::exp(-2.6f * before) * (1 - 0.45f * thick));
    // Fades the clouds in above the same 0.3 degrees at which the function starts to draw them, so
    // no edge shows there.
    const float cover = (1 - std::exp(-3.2f * thick)) * smooth(0.3f, 4, elevation);
    return glm::mix(sky, cloud, cover);
}

struct Ridge {
    float height, relief, detail; // degrees; how many hills fit into a radian
    float opensFrom, opensTo; // azimuths between which it sinks into the sea
    float haze;
    vec3 color;
};

// outside paints in this order and counts along, so the order also sets each ridge's foot, its
// noise and whether it has lights.
static const Ridge ridges[] = {
    // from far to near
    {4.2f, 2.0f, 9, 4, 8, 0.55f, {0.25f, 0.25f, 0.46f}},
    {3.0f, 1.9f, 13, 1, 11, 0.36f, {0.16f, 0.17f, 0.33f}},
    {1.9f, 1.4f, 17, -2, 14.5f, 0.20f, {0.09f, 0.11f, 0.21f}},
    {1.0f, 0.9f, 22, -4, 50, 0.08f, {0.045f, 0.06f, 0.09f}},
};

static float heightOf(const Ridge& ridge, int index, float azimuth)
{
    const float a = azimuth * kDegree * ridge.detail;
    const float rough = clouded({a, 7.7f * float(index + 1), 0.5f}, 7, 0.48f);
    // Rises over the 9 degrees before opensFrom and falls again over the 9 after opensTo.
    const float open = smooth(ridge.opensFrom - 9, ridge.opensFrom, azimuth)
        * (1 - smooth(ridge.opensTo, ridge.opensTo + 9, azimuth));
    // Folding the noise at zero turns its crossings into sharp crests.
    const float folded = 1 - std::abs(clouded({a * 0.8f, 3.3f * float(index + 1), 9.5f}, 6, 0.45f));
    const float top = ridge.height * (0.35f + 0.65f * folded) + ridge.relief * rough;
    // Where the ridge is fully open this gives -3, below every foot in outside, so the ridge is
    // skipped there.
    return std::max(top, 0.3f) * (1 - open) - 3 * open * open;
}

static vec3 sea(float azimuth, float elevation)
{
    // For a flat sea the distance is about one over the angle below the horizon. The 0.004 limits
    // it to 250 at the horizon itself; one degree lower it is 47.
    const float distance
        = 1 / std::max(0.001f, 0.004f - elevation * kDegree); // in heights of the eye
    const vec2 place = vec2(std::sin(azimuth * kDegree), std::cos(azimuth * kDegree)) * distance;
    const float swell = clouded({place.x * 4.0f, 1, place.y * 11.0f}, 6, 0.7f);
    const float calm = smooth(-0.1f, 0.5f, clouded({place.x * 0.15f, 8, place.y * 0.8f}, 3));
    const float tilt = 4 + 5 * swell * (1 - 0.6f * calm);
    // The sea shows the sky as far above the horizon as the look goes below, raised further by the
    // tilt of the waves.
    const vec3 mirrored = clearSky(azimuth, -elevation + std::max(0.0f, tilt));
    vec3 color
        = glm::mix(vec3(0.03f, 0.10f, 0.15f), mirrored, 0.27f + 0.12f * calm + 0.15f * swell);

    const float aside = azimuth - kSunAzimuth;
    // The sun's path widens towards the viewer, from 1.3 at the horizon to 4.6 at 10 degrees
    // below.
    const float width = 1.3f - 0.33f * elevation;
    const float path = std::exp(-aside * aside / (width * width));
    const float sparkle = smooth(-0.25f, 0.8f, clouded({place.x * 9, 4, place.y * 16}, 4, 0.7f));
    return color + vec3(6.5f, 2.9f, 0.95f) * path * (0.12f + 1.3f * sparkle);
}

// A sailing boat on its way home.
static vec3 withBoat(vec3 color, float azimuth, float elevation)
{
    // Boat coordinates, with the boat's origin at azimuth 0.9 and elevation -0.62. A smaller
    // factor than 0.7 makes the boat larger.
    const float x = (azimuth - 0.9f) * 0.7f, y = (elevation + 0.62f) * 0.7f;
    const float half = 0.17f - 0.03f * y;
    if (y > -0.035f && y < 0.03f && std::abs(x) < half + y)
        return {0.07f, 0.05f, 0.05f};
    // The sail narrows to nothing at y = 0.67; above that the limit is negative and no x can pass.
    // The front sail ends at 0.56 in the same way.
    const bool main = y > 0.05f && x > 0.012f && x < 0.17f * (1 - (y - 0.05f) / 0.62f);
    const bool front = y > 0.06f && x < -0.004f && x > -0.14f * (1 - (y - 0.06f) / 0.50f);
    return main || front ? vec3(1.15f, 0.72f, 0.50f) * (main ? 1.0f : 1.25f) : color;
}

// Windows of the village below the hills.
static vec3 withLights(vec3 color, float azimuth, float elevation, float foot)
{
    // Nine cells to a degree, each with at most one light.
    const vec2 cell = glm::floor(vec2(azimuth, elevation) * 9.0f);
    const vec2 shift(hashed(int(cell.x), int(cell.y), 6), hashed(int(cell.x), int(cell.y), 7));
    // As long as hashed gives 0 to 1, the light's middle stays a quarter cell away from the
    // border, more than its radius of 0.20, so no light is cut off.
    const vec2 inside = vec2(azimuth, elevation) * 9.0f - cell - 0.25f - 0.5f * shift;
    const float chance = hashed(int(cell.x), int(cell.y), 5);
    if (elevation > foot + 0.2f + 0.5f * shift.x || chance < 0.78f)
        return color;
    return color
        + vec3(3.4f, 1.7f, 0.6f) * (chance - 0.5f) * smooth(0.20f, 0.08f, glm::length(inside));
}

static vec3 outside(float azimuth, float elevation)
{
    const vec3 haze = clearSky(azimuth, 0.6f);
    // Only looks at or below the horizon reach sea, which relies on that for its distance.
    vec3 color = elevation > 0 ? withClouds(clearSky(azimuth, elevation), azimuth, elevation)
                               : sea(azimuth, elevation);
    int index = 0;
    for (const Ridge& ridge : ridges) {
        // The count goes up here, before any continue, so a skipped ridge still uses its number.
        // heightOf gets 0 to 3, the lines below see 1 to 4.
        const float top = heightOf(ridge, index++, azimuth);
        // Nearer shores lie lower in the picture: -0.22 for the farthest, -0.88 for the nearest.
        const float foot = -0.22f * float(index);
        if (elevation > top || elevation < foot || top < foot)
            continue;
        const float slope = azimuth * 2.6f + (azimuth < kSunAzimuth ? 0.9f : -0.9f) * elevation;
        const float ravines
            = 1 - 1.6f * std::abs(clouded({slope, elevation * 0.9f, float(index)}, 6, 0.6f));
        const float wooded = 0.7f + 0.4f * ravines;
        // Mist gathers at the foot: the farthest ridge has 0.55 + 0.45 * 0.40 = 0.73 there and
        // thins out to 0.55 higher up.
        const float mist = glm::mix(ridge.haze, 1.0f, 0.40f * std::exp(-(elevation - foot) / 0.5f));
        color = glm::mix(ridge.color * wooded, haze * vec3(0.21f, 0.25f, 0.37f), mist);
        // Only the two nearest ridges have lights.
        if (index > 2)
            color = withLights(color, azimuth, elevation, foot);
    }
    return withBoat(color, azimuth, elevation);
}

Sky::Sky(int pixelsPerDegree)
    : m_width(int(kRight - kLeft) * pixelsPerDegree)
    , m_height(int(kTop - kBottom) * pixelsPerDegree)
    , m_pixels(size_t(m_width) * size_t(m_height))
{
    // Each row is written by one task alone, so the rows need no locking. Row 0 is the top, and
    // colors are taken at the middle of a pixel.
    tbb::parallel_for(0, m_height, [&](int y) {
        for (int x = 0; x < m_width; ++x)
            pixel(x, y) = outside(kLeft + (float(x) + 0.5f) / float(pixelsPerDegree),
                kTop - (float(y) + 0.5f) / float(pixelsPerDegree));
    });
}

// Expects a unit direction. Looks beyond the map, even backwards, get the color of its nearest
// edge.
vec3 Sky::light(vec3 direction) const
{
    const float azimuth = std::atan2(direction.x, -direction.z) / kDegree;
    const float elevation = std::asin(glm::clamp(direction.y, -1.0f, 1.0f)) / kDegree;
    // The half undoes the one in the constructor, so a pixel's middle gives a whole number.
    // Stopping at 1.001 below the width leaves room for the right neighbor; the height does the
    // same for the row below.
    const float x = glm::clamp((azimuth - kLeft) / (kRight - kLeft) * float(m_width) - 0.5f, 0.0f,
        float(m_width) - 1.001f);
    const float y = glm::clamp((kTop - elevation) / (kTop - kBottom) * float(m_height) - 0.5f, 0.0f,
        float(m_height) - 1.001f);
    const int left = int(x), top = int(y);
    const auto row = [&](int r) {
        const vec3* const pixels = &m_pixels[size_t(r) * size_t(m_width) + size_t(left)];
        return glm::mix(pixels[0], pixels[1], x - float(left));
    };
    return glm::mix(row(top), row(top + 1), y - float(top));
}

vec3 Sky::sunDisk(vec3 direction) const
{
    // For a disk this small the distance between the two unit vectors is practically the angle in
    // radians. The rim is softened from 0.75 to 1.1 of the radius.
    const float away = glm::length(direction - toSun);
    return vec3(60, 34, 14) * (1 - smooth(0.75f * kSunRadius, 1.1f * kSunRadius, away));
}
