#include "Tracer.h"

#include "Portal.h"
#include "Random.h"
#include "Scattering.h"

static constexpr int kBounces = 6;
static constexpr int kPanes = 24;
static constexpr float kBrightestEcho = 4; // rarer and brighter ones would stay as sparks
static constexpr float kGap = 1e-4f; // keeps a ray off the surface it leaves
static constexpr float kFar = 1e6f;

// Weight of one way to find a light when the other finds it too.
static float balanced(float own, float other) { return own * own / (own * own + other * other); }

static vec2 onDisk(vec2 random)
{
    const float angle = 2 * float(M_PI) * random.x;
    return std::sqrt(random.y) * vec2(std::cos(angle), std::sin(angle));
}

static RTCScene sceneOf(RTCDevice device, const Scene& source, bool withGlass)
{
    RTCScene scene = rtcNewScene(device);
    for (unsigned i = 0; i < source.things.size(); ++i) {
        const Thing& thing = source.things[i];
        if (!thing.look && !withGlass)
            continue;
        RTCGeometry geometry = rtcNewGeometry(device, RTC_GEOMETRY_TYPE_TRIANGLE);
        const auto copy = [&](RTCBufferType type, RTCFormat format, const auto& from) {
            const size_t size = sizeof(from[0]);
            void* const to = rtcSetNewGeometryBuffer(geometry, type, 0, format, size, from.size());
            std::copy(from.begin(), from.end(), static_cast<std::decay_t<decltype(from[0])>*>(to));
        };
        copy(RTC_BUFFER_TYPE_VERTEX, RTC_FORMAT_FLOAT3, thing.mesh.positions);
        copy(RTC_BUFFER_TYPE_INDEX, RTC_FORMAT_UINT3, thing.mesh.triangles);
        rtcCommitGeometry(geometry);
        rtcAttachGeometryByID(scene, geometry, i);
        rtcReleaseGeometry(geometry);
    }
    rtcCommitScene(scene);
    return scene;
}

Tracer::Tracer(const Scene& scene, const Sky& sky)
    : m_scene(scene)
    , m_sky(sky)
    , m_device(rtcNewDevice(nullptr))
    , m_all(sceneOf(m_device, scene, true))
    , m_opaque(sceneOf(m_device, scene, false))
{
}

Tracer::~Tracer()
{
    rtcReleaseScene(m_opaque);
    rtcReleaseScene(m_all);
    rtcReleaseDevice(m_device);
}

static RTCRay rayOf(vec3 origin, vec3 direction, float distance)
{
    RTCRay ray{};
    ray.org_x = origin.x, ray.org_y = origin.y, ray.org_z = origin.z;
    ray.dir_x = direction.x, ray.dir_y = direction.y, ray.dir_z = direction.z;
    ray.tnear = kGap;
    ray.tfar = distance;
    ray.mask = ~0u;
    return ray;
}

Tracer::Hit Tracer::meet(RTCScene scene, const Ray& ray) const
{
    RTCRayHit found{rayOf(ray.origin, ray.direction, kFar), {}};
    found.hit.geomID = RTC_INVALID_GEOMETRY_ID;
    rtcIntersect1(scene, &found);
    if (found.hit.geomID == RTC_INVALID_GEOMETRY_ID)
        return {};

    Hit hit{&m_scene.things[found.hit.geomID], {}, found.ray.tfar};
    const Mesh& mesh = hit.thing->mesh;
    const glm::uvec3 corners = mesh.triangles[found.hit.primID];
    const auto between = [&](const auto& values) {
        return values[corners.x] * (1 - found.hit.u - found.hit.v) + values[corners.y] * found.hit.u
            + values[corners.z] * found.hit.v;
    };
    hit.point = {ray.origin + hit.distance * ray.direction, between(mesh.rest), between(mesh.uv),
        glm::normalize(between(mesh.normals))};
    return hit;
}

bool Tracer::isFree(vec3 from, vec3 direction, float distance) const
{
    RTCRay ray = rayOf(from, direction, distance);
    rtcOccluded1(m_opaque, &ray);
    return ray.tfar > 0;
}

// The shade is sampled evenly over its height and around.
static float likelihoodOfShade(const Lamp& lamp, vec3 from, vec3 point)
{
    const vec3 way = point - from;
    const float slope = (lamp.bottomRadius - lamp.topRadius) / (lamp.top - lamp.bottom);
    const vec3 outward = glm::normalize(vec3(point.x - lamp.bulb.x, 0, point.z - lamp.bulb.z));
    const vec3 normal = glm::normalize(outward + vec3(0, slope, 0));
    const float area = 2 * float(M_PI) * lamp.radiusAt(point.y) * (lamp.top - lamp.bottom)
        * std::sqrt(1 + slope * slope);
    const float distance2 = glm::dot(way, way);
    return distance2 * std::sqrt(distance2)
        / (area * std::max(1e-6f, std::abs(glm::dot(way, normal))));
}

vec3 Tracer::fromWindow(
    const Window& window, vec3 place, const Scattering& scattering, Random& random) const
{
    const Portal portal(window, place);
    const vec3 direction = portal.pick(random.pair());
    const vec3 part = scattering.toward(direction);
    if (part == vec3(0) || !isFree(place, direction, kFar))
        return vec3(0);
    const float likelihood = 1 / portal.size();
    return part * m_sky.light(direction) / likelihood
        * balanced(likelihood, scattering.likelihood(direction));
}

vec3 Tracer::fromSun(vec3 place, const Scattering& scattering, Random& random) const
{
    const Frame sun(Sky::toSun);
    const vec2 spot = onDisk(random.pair()) * Sky::kSunRadius;
    const vec3 direction = glm::normalize(Sky::toSun + spot.x * sun.x + spot.y * sun.y);
    const vec3 part = scattering.toward(direction);
    return part != vec3(0) && isFree(place, direction, kFar) ? part * Sky::sunshine : vec3(0);
}

vec3 Tracer::fromShade(vec3 place, const Scattering& scattering, Random& random) const
{
    const Lamp& lamp = m_scene.lamp;
    const vec2 spot = random.pair();
    const float height = glm::mix(lamp.bottom, lamp.top, spot.x), turn = 2 * float(M_PI) * spot.y;
    const vec3 point = vec3(lamp.bulb.x, height, lamp.bulb.z)
        + lamp.radiusAt(height) * vec3(std::cos(turn), 0, std::sin(turn));
    const float distance = glm::length(point - place);
    const vec3 direction = (point - place) / distance;
    const vec3 part = scattering.toward(direction);
    if (part == vec3(0) || !isFree(place, direction, distance * 0.998f))
        return vec3(0);
    const float likelihood = likelihoodOfShade(lamp, place, point);
    return part * lamp.shadeGlow(point) / likelihood
        * balanced(likelihood, scattering.likelihood(direction));
}

vec3 Tracer::fromBulb(vec3 place, const Scattering& scattering, Random& random) const
{
    const Lamp& lamp = m_scene.lamp;
    const float distance = glm::length(lamp.bulb - place);
    const Frame toBulb((lamp.bulb - place) / distance);
    const vec2 spot = onDisk(random.pair()) * lamp.bulbRadius / distance;
    const vec3 direction = glm::normalize(toBulb.z + spot.x * toBulb.x + spot.y * toBulb.y);
    const vec3 part = scattering.toward(direction);
    const float size = float(M_PI) * lamp.bulbRadius * lamp.bulbRadius / (distance * distance);
    return part != vec3(0) && isFree(place, direction, distance) ? part * lamp.bulbGlow * size
                                                                 : vec3(0);
}

vec3 Tracer::lit(vec3 place, const Scattering& scattering, bool direct, Random& random) const
{
    constexpr int kLights = 5;
    const int chosen = direct ? -1 : int(random.one() * kLights); // one will do for an echo
    vec3 sum(0);
    if (direct || chosen == 0)
        sum += fromWindow(m_scene.view, place, scattering, random);
    if (direct || chosen == 1)
        sum += fromWindow(m_scene.side, place, scattering, random);
    if (direct || chosen == 2)
        sum += fromSun(place, scattering, random);
    if (direct || chosen == 3)
        sum += fromShade(place, scattering, random);
    if (direct || chosen == 4)
        sum += fromBulb(place, scattering, random);
    return direct ? sum : sum * float(kLights);
}

// Mirrors or bends the ray.
void Tracer::passGlass(Ray& ray, const Hit& hit, vec3& weight, Random& random)
{
    const Glass& glass = hit.thing->glass;
    vec3 normal = hit.point.normal;
    float from = glass.outside, to = glass.inside;
    if (glm::dot(ray.direction, normal) > 0) {
        weight *= glm::exp(-glass.absorbed * hit.distance);
        normal = -normal;
        std::swap(from, to);
    }
    const float cosine = -glm::dot(ray.direction, normal);
    const float sine2 = (1 - cosine * cosine) * (from / to) * (from / to);
    float mirrored = 1;
    if (sine2 < 1) {
        const float bent = std::sqrt(1 - sine2);
        const float across = (from * cosine - to * bent) / (from * cosine + to * bent);
        const float along = (from * bent - to * cosine) / (from * bent + to * cosine);
        mirrored = 0.5f * (across * across + along * along);
    }
    ray.origin = hit.point.position;
    ray.direction
        = glm::normalize(random.one() < mirrored ? glm::reflect(ray.direction, normal)
                                                 : glm::refract(ray.direction, normal, from / to));
}

// Where a ray leaves through a window. `likelihood` tells how it got its direction at a surface.
vec3 Tracer::fromOutside(const Ray& ray, float likelihood) const
{
    const Portal view(m_scene.view, ray.origin), side(m_scene.side, ray.origin);
    const float size = (view.shows(ray.direction) ? view : side).size();
    return m_sky.light(ray.direction) * balanced(likelihood, 1 / size);
}

static Surface surfaceAt(const Thing& thing, const Point& point, vec3 direction, bool direct)
{
    Surface surface = thing.look(point);
    if (surface.normal == vec3(0))
        surface.normal = point.normal;
    if (glm::dot(surface.normal, direction) > 0)
        surface.normal = -surface.normal;
    if (!direct) // highlights on highlights would only be sparks
        surface.roughness = std::max(surface.roughness, 0.5f);
    return surface;
}

Pixel Tracer::follow(Ray ray, Random& random) const
{
    Pixel pixel;
    vec3 weight(1);
    int panes = 0;
    while (true) { // first what the camera sees, if need be through glass
        const Hit hit = meet(m_all, ray);
        if (!hit.thing) {
            const vec3 sun = m_sky.sunDisk(ray.direction) * (panes ? 0.15f : 1.0f); // fewer sparks
            pixel.light = pixel.color = weight * (m_sky.light(ray.direction) + sun);
            pixel.distance = 50;
            return pixel;
        }
        if (hit.thing->look) {
            const Surface surface = surfaceAt(*hit.thing, hit.point, ray.direction, true);
            pixel.color = weight * (surface.color + surface.glow);
            pixel.normal = surface.normal;
            pixel.distance = hit.distance;
            pixel.light = weight
                * (surface.glow + scattered(hit.point.position, surface, ray.direction, random));
            return pixel;
        }
        if (++panes > kPanes)
            return pixel;
        passGlass(ray, hit, weight, random);
    }
}

// Light from a surface that the camera sees: straight from the lights, then from the room.
vec3 Tracer::scattered(vec3 place, Surface surface, vec3 direction, Random& random) const
{
    vec3 light(0), weight(1);
    for (int bounce = 0; surface.glow == vec3(0); ++bounce) { // a glow has all of the bulb's light
        const bool direct = bounce == 0;
        const Scattering scattering(surface, surface.normal, -direction);
        const vec3 part = weight * lit(place, scattering, direct, random);
        light += direct ? part : glm::min(part, vec3(kBrightestEcho));
        if (bounce == kBounces)
            break;

        const Ray ray{place, scattering.pick(random.one(), random.pair())};
        const float likelihood = scattering.likelihood(ray.direction);
        weight *= scattering.toward(ray.direction) / std::max(1e-6f, likelihood);
        const float survival = std::min(0.95f, std::max({weight.x, weight.y, weight.z}));
        if (bounce > 1 && random.one() >= survival)
            break;
        if (bounce > 1)
            weight /= survival;

        const Hit hit = meet(m_opaque, ray);
        if (!hit.thing)
            return light + glm::min(weight * fromOutside(ray, likelihood), vec3(kBrightestEcho));
        surface = surfaceAt(*hit.thing, hit.point, ray.direction, false);
        place = hit.point.position;
        direction = ray.direction;
        const float other = likelihoodOfShade(m_scene.lamp, ray.origin, place);
        if (surface.glow != vec3(0))
            light += glm::min(
                weight * surface.glow * balanced(likelihood, other), vec3(kBrightestEcho));
    }
    return light;
}

Pixel Tracer::look(vec2 place, float aspect, Random& random) const
{
    const Camera& camera = m_scene.camera;
    const vec3 through((2 * place.x - 1) * camera.halfWidth,
        camera.drop + (1 - 2 * place.y) * camera.halfWidth / aspect, -1);
    const vec3 aside(onDisk(random.pair()) * camera.aperture, 0);
    return follow(
        {camera.position + aside, glm::normalize(through * camera.focus - aside)}, random);
}
