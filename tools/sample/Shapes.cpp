/*
 * Makes triangle meshes from formulas. sheet samples a form over a grid of u and v, and lathe and
 * tube are forms handed to it, both following a smooth curve from onCurve; box builds its six
 * grids itself. Positions, normals, rest and uv run in parallel, one entry for each vertex, and
 * triangles index into them. Each maker copies positions to rest, and placed leaves rest alone, so
 * textures stay where they were.
 */
#include "Shapes.h"

#include <algorithm>

// other must be a different mesh, as a vector cannot take in a range of itself.
void Mesh::append(const Mesh& other)
{
    // Taken before the vectors grow; it is what the other mesh's indices have to be shifted by.
    const auto first = unsigned(positions.size());
    const auto add
        = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    add(positions, other.positions);
    add(normals, other.normals);
    add(rest, other.rest);
    add(uv, other.uv);
    for (const glm::uvec3 triangle : other.triangles)
        triangles.push_back(triangle + first);
}

// Expects (columns + 1) * (rows + 1) vertices from first on, row by row. With two columns the
// first cell gives 0, 1, 3 and 1, 4, 3, both wound so that they face along u cross v.
static void addGridTriangles(Mesh& mesh, int columns, int rows, unsigned first = 0)
{
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const unsigned a = first + unsigned(row * (columns + 1) + column);
            const unsigned b = a + unsigned(columns) + 1;
            mesh.triangles.push_back({a, a + 1, b});
            mesh.triangles.push_back({a + 1, b + 1, b});
        }
    }
}

static vec3 normalOf(const Form& form, float u, float v)
{
    const float step = 1e-3f;
    // Only v is kept inside. u may go 0.001 past either end, so a form must accept that; on a
    // closed shape it makes the normals match at the seam.
    const float inside = glm::clamp(v, 2 * step, 1 - 2 * step); // poles have no direction
    const vec3 across = form(u + step, inside) - form(u - step, inside);
    const vec3 along = form(u, inside + step) - form(u, inside - step);
    const vec3 normal = glm::cross(across, along);
    const float length = glm::length(normal);
    // Where the form does not move at all there is no normal to find, and up takes its place
    // instead of a division by zero.
    return length > 0 ? normal / length : vec3(0, 1, 0);
}

Mesh sheet(int columns, int rows, const Form& form)
{
    Mesh mesh;
    // The last column and row are included, so a closed shape has its seam twice, once with u = 0
    // and once with u = 1.
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            const vec2 uv(float(column) / float(columns), float(row) / float(rows));
            mesh.uv.push_back(uv);
            mesh.positions.push_back(form(uv.x, uv.y));
            mesh.normals.push_back(normalOf(form, uv.x, uv.y));
        }
    }
    mesh.rest = mesh.positions;
    addGridTriangles(mesh, columns, rows);
    return mesh;
}

vec3 onCurve(const std::vector<vec3>& points, float t)
{
    const int last = int(points.size()) - 1;
    const float place = glm::clamp(t, 0.0f, 1.0f) * float(last);
    // Keeps t = 1 in the last piece with x = 1, which lands exactly on the last point. With four
    // points, t = 0.5 gives place 1.5, halfway between the second and the third.
    const int i = std::min(int(place), last - 1);
    // Past the ends the end point is repeated; points must not be empty.
    const auto point = [&](int index) { return points[size_t(std::clamp(index, 0, last))]; };
    const vec3 a = point(i - 1), b = point(i), c = point(i + 1), d = point(i + 2);
    const float x = place - float(i);
    return b
        + 0.5f * x
        * (c - a + x * (2.0f * a - 5.0f * b + 4.0f * c - d + x * (3.0f * (b - c) + d - a)));
}

Mesh lathe(const std::vector<vec2>& outline, int segments)
{
    std::vector<vec3> points;
    for (const vec2 point : outline)
        points.push_back({point, 0});
    return sheet(segments, int(outline.size()) * 10, [&](float u, float v) {
        const vec3 point = onCurve(points, v);
        // Turning backwards makes the normals point outwards, provided that the outline climbs on
        // the outside from bottom to top.
        const float angle = -u * 2 * float(M_PI);
        return vec3(point.x * std::cos(angle), point.y, point.x * std::sin(angle));
    });
}

Mesh tube(const std::vector<vec3>& path, float radius, float endRadius)
{
    return sheet(12, int(path.size()) * 8, [&](float u, float v) {
        // onCurve clamps, so at the ends this is the direction over half the distance. The path
        // must not stand still, or there is no direction to normalize.
        const vec3 direction = glm::normalize(onCurve(path, v + 0.01f) - onCurve(path, v - 0.01f));
        const vec3 helper = std::abs(direction.y) < 0.9f ? vec3(0, 1, 0) : vec3(1, 0, 0);
        const vec3 side = glm::normalize(glm::cross(direction, helper));
        const float angle = u * 2 * float(M_PI);
        return onCurve(path, v)
            + glm::mix(radius, endRadius, v)
            * (std::cos(angle) * side + std::sin(angle) * glm::cross(direction, side));
    });
}

// The rounding must be above zero, or the normals have no length, and at most half the shortest
// side, or the core turns inside out.
Mesh box(vec3 size, float rounding)
{
    constexpr int kSteps = 4; // of each rounded edge
    const vec3 half = size * 0.5f;
    const vec3 core = half - rounding;
    Mesh mesh;
    for (int face = 0; face < 6; ++face) {
        const int axis = face / 2, right = (axis + 1) % 3, up = (axis + 2) % 3;
        const float side = face % 2 ? 1.0f : -1.0f;
        // Ten places along an edge: 0 to 4 go through the rounding, 5 to 9 mirror them, and the
        // cell between 4 and 5 is the flat part. The tangent spaces the normals evenly, 11.25
        // degrees apart, up to 45 degrees, where the next face takes over.
        const auto line = [&](int i, int along) {
            const int n = i <= kSteps ? i : 2 * kSteps + 1 - i;
            const float edge = -half[along]
                + rounding * (1 - std::tan(float(M_PI) / 4 * float(kSteps - n) / kSteps));
            return i <= kSteps ? edge : -edge;
        };
        const auto first = unsigned(mesh.positions.size());
        for (int row = 0; row <= 2 * kSteps + 1; ++row) {
            for (int column = 0; column <= 2 * kSteps + 1; ++column) {
                vec3 point;
                point[axis] = side * half[axis];
                // Mirrored on the lower faces, so that their triangles also face outwards.
                point[right] = side * line(column, right);
                point[up] = line(row, up);
                // The nearest point of the inner box; the surface lies at the rounding's distance
                // from it.
                const vec3 inner = glm::clamp(point, -core, core);
                const vec3 normal = glm::normalize(point - inner);
                mesh.normals.push_back(normal);
                mesh.positions.push_back(inner + rounding * normal);
                mesh.uv.push_back({point[right] / size[right] + 0.5f, point[up] / size[up] + 0.5f});
            }
        }
        addGridTriangles(mesh, 2 * kSteps + 1, 2 * kSteps + 1, first);
    }
    mesh.rest = mesh.positions;
    return mesh;
}

Mesh placed(Mesh mesh, const glm::mat4& matrix)
{
    // The inverse transpose keeps normals upright on the surface under uneven scaling; the matrix
    // must be invertible.
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(matrix)));
    for (vec3& position : mesh.positions)
        position = vec3(matrix * glm::vec4(position, 1));
    for (vec3& normal : mesh.normals)
        normal = glm::normalize(turn * normal);
    return mesh;
}
