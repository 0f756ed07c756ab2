// What is in the room, of which materials, and from where it is seen.
#pragma once

#include "Shapes.h"

struct Point { // where a ray meets a thing
    vec3 position;
    vec3 rest; // the same on the thing before it was placed
    vec2 uv;
    vec3 normal;
};

struct Surface {
    vec3 color{0.5f};
    float roughness = 0.5f;
    float gloss = 1; // strength of the reflection over the color
    float metal = 0;
    float translucent = 0; // share of the scattered light that leaves on the other side
    vec3 normal{0}; // left at zero where the mesh has the right one
    vec3 glow{0};
};

struct Glass {
    float outside = 1, inside = 1; // refraction on the side of the normal and behind it
    vec3 absorbed{0}; // per meter inside
};

struct Thing {
    Mesh mesh;
    std::function<Surface(const Point&)> look; // empty for glass
    Glass glass;
};

struct Lamp { // a bulb in a shade, open above and below
    vec3 bulb{-0.58f, 1.17f, 0.45f};
    float bulbRadius = 0.028f;
    vec3 bulbGlow{420, 235, 108};
    float bottom = 1.065f, top = 1.285f; // heights of the shade
    float bottomRadius = 0.155f, topRadius = 0.105f;

    float radiusAt(float height) const;
    vec3 shadeGlow(vec3 point) const;
};

struct Window { // a hole in a wall, on the wall's outer side; right and up as seen from inside
    vec3 corner, right, up;
};

struct Camera {
    vec3 position{0.05f, 1.27f, 2.75f}; // looks straight at the wall
    float halfWidth = 0.44f; // of the picture, one meter away
    float drop = -0.085f; // the picture's center below eye level, one meter away
    float focus = 1.95f; // meters
    float aperture = 0.0035f; // its radius
};

struct Scene {
    void add(const Mesh& mesh, std::function<Surface(const Point&)> look,
        const glm::mat4& place = glm::mat4(1))
    {
        things.push_back({placed(mesh, place), std::move(look), {}});
    }
    void addGlass(const Mesh& mesh, Glass glass, const glm::mat4& place)
    {
        things.push_back({placed(mesh, place), {}, glass});
    }

    std::vector<Thing> things;
    Lamp lamp;
    Window view{{-0.33f, 0.93f, -0.24f}, {1.58f, 0, 0}, {0, 1.42f, 0}};
    Window side{{2.4f, 0.6f, 1.0f}, {0, 0, 2.4f}, {0, 1.8f, 0}}; // beside the camera
    Camera camera;
};

Scene evening();
