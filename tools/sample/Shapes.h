// Triangle meshes of the things in the room. Lengths are meters, y is up.
#pragma once

#include "Noise.h"

#include <functional>
#include <glm/gtc/matrix_transform.hpp>
#include <vector>

struct Mesh {
    std::vector<vec3> positions;
    std::vector<vec3> normals;
    std::vector<vec3> rest; // where the point was before the mesh was placed: textures stick to it
    std::vector<vec2> uv;
    std::vector<glm::uvec3> triangles;

    void append(const Mesh&);
};

using Form = std::function<vec3(float u, float v)>; // u and v run from 0 to 1

Mesh sheet(int columns, int rows, const Form&);

// Turns an outline (radius, height) around the y axis; a point given twice makes a corner.
Mesh lathe(const std::vector<vec2>& outline, int segments = 96);

Mesh tube(const std::vector<vec3>& path, float radius, float endRadius);

Mesh box(vec3 size, float rounding); // around the origin

// A cloth that fell on a table at y = 0 and was pushed together to `fit` of its size.
// `press` gives the height below which something heavy holds it down, or a large number.
struct Cloth {
    vec2 size;
    vec2 fit;
    int columns, rows;
    std::function<float(vec2)> press;
};
Mesh fallen(const Cloth&);

Mesh placed(Mesh, const glm::mat4&);

inline glm::mat4 at(vec3 position, float turnedDegrees = 0)
{
    return glm::rotate(
        glm::translate(glm::mat4(1), position), glm::radians(turnedDegrees), vec3(0, 1, 0));
}

inline glm::mat4 leaned(vec3 position, float turnedDegrees, float leaningDegrees)
{
    return glm::rotate(at(position, turnedDegrees), glm::radians(leaningDegrees), vec3(0, 0, 1));
}

vec3 onCurve(const std::vector<vec3>& points, float t); // smoothly through all, t = 0...1
