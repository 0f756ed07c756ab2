// Follows light backwards from the camera through the room.
#pragma once

#include "Scene.h"
#include "Sky.h"
#include "embree.h"

struct Pixel {
    vec3 light{0};
    vec3 color{0}; // of the first surface, for the noise filter, as are the others
    vec3 normal{0};
    float distance = 0;
};

class Random;
class Scattering;

class Tracer {
public:
    Tracer(const Scene&, const Sky&);
    ~Tracer();
    Tracer(const Tracer&) = delete;
    Tracer& operator=(const Tracer&) = delete;

    // `place` runs from 0 to 1 over width and height; `aspect` is the width by the height.
    Pixel look(vec2 place, float aspect, Random&) const;

private:
    struct Ray {
        vec3 origin, direction;
    };
    struct Hit {
        const Thing* thing = nullptr;
        Point point;
        float distance = 0;
    };

    Hit meet(RTCScene, const Ray&) const;
    bool isFree(vec3 from, vec3 direction, float distance) const;
    static void passGlass(Ray&, const Hit&, vec3& weight, Random&);
    Pixel follow(Ray, Random&) const;
    vec3 scattered(vec3 place, Surface, vec3 direction, Random&) const;
    vec3 fromOutside(const Ray&, float likelihood) const;
    vec3 lit(vec3 place, const Scattering&, bool direct, Random&) const;
    vec3 fromWindow(const Window&, vec3 place, const Scattering&, Random&) const;
    vec3 fromSun(vec3 place, const Scattering&, Random&) const;
    vec3 fromShade(vec3 place, const Scattering&, Random&) const;
    vec3 fromBulb(vec3 place, const Scattering&, Random&) const;

    const Scene& m_scene;
    const Sky& m_sky;
    RTCDevice m_device;
    RTCScene m_all, m_opaque; // scattered light goes through glass as if there were none
};
