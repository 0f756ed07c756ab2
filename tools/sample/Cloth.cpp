#include "Shapes.h"

#include <algorithm>

static constexpr int kSteps = 400; // until it lies still
static constexpr float kThin = 0.0012f; // half of the cloth, so that it doesn't sink into the table

namespace {
struct Thread { // keeps two points of the mesh apart
    size_t a, b;
    float length, stiffness;
};
}

static std::vector<Thread> knitted(const Cloth& cloth)
{
    const int width = cloth.columns + 1, height = cloth.rows + 1;
    const vec2 cell = cloth.size / vec2(cloth.columns, cloth.rows);
    std::vector<Thread> threads;
    const auto knit = [&](int right, int down, float stiffness) {
        const float length = glm::length(vec2(right, down) * cell);
        for (int row = 0; row + down < height; ++row) {
            for (int column = std::max(0, -right); column + std::max(right, 0) < width; ++column)
                threads.push_back({size_t(row * width + column),
                    size_t((row + down) * width + column + right), length, stiffness});
        }
    };
    knit(1, 0, 1);
    knit(0, 1, 1);
    knit(1, 1, 0.3f);
    knit(-1, 1, 0.3f);
    knit(3, 0, 0.12f); // these resist bending
    knit(0, 3, 0.12f);
    return threads;
}

static void pull(std::vector<vec3>& points, const std::vector<Thread>& threads)
{
    for (const Thread& thread : threads) {
        vec3& a = points[thread.a];
        vec3& b = points[thread.b];
        const float length = glm::length(b - a);
        const vec3 move = (b - a) * (0.5f * thread.stiffness * (1 - thread.length / length));
        a += move;
        b -= move;
    }
}

static void settle(std::vector<vec3>& points, const Cloth& cloth)
{
    const std::vector<Thread> threads = knitted(cloth);
    const vec3 push(std::pow(cloth.fit.x, 2.0f / kSteps), 1, std::pow(cloth.fit.y, 2.0f / kSteps));
    std::vector<vec3> before = points;
    for (int step = 0; step < kSteps; ++step) {
        for (size_t i = 0; i < points.size(); ++i) {
            const bool lies = points[i].y < 2 * kThin; // the table slows it down
            const vec3 speed = (points[i] - before[i]) * (lies ? vec3(0.3f, 0, 0.3f) : vec3(0.96f));
            before[i] = step < kSteps / 2 ? points[i] * push : points[i];
            points[i] = before[i] + speed + vec3(0, -3e-5f, 0);
        }
        for (int round = 0; round < 10; ++round) {
            pull(points, threads);
            for (vec3& point : points)
                point.y
                    = std::clamp(point.y, kThin, std::max(kThin, cloth.press({point.x, point.z})));
        }
    }
}

// Rounds the sharp folds that the coarse mesh leaves.
static void iron(std::vector<vec3>& points, const Cloth& cloth)
{
    const size_t line = size_t(cloth.columns) + 1;
    for (int round = 0; round < 4; ++round) {
        const std::vector<vec3> before = points;
        for (size_t i = line; i + line < points.size(); ++i) {
            if (i % line != 0 && i % line != line - 1)
                points[i] = 0.4f * before[i]
                    + 0.15f * (before[i - 1] + before[i + 1] + before[i - line] + before[i + line]);
        }
    }
}

static void findNormals(Mesh& mesh)
{
    std::ranges::fill(mesh.normals, vec3(0, 1e-12f, 0));
    for (const glm::uvec3 corners : mesh.triangles) {
        const vec3 a = mesh.positions[corners.x];
        const vec3 b = mesh.positions[corners.y], c = mesh.positions[corners.z];
        for (int i = 0; i < 3; ++i)
            mesh.normals[corners[i]] += glm::cross(b - a, c - a);
    }
    for (vec3& normal : mesh.normals)
        normal = glm::normalize(normal);
}

Mesh fallen(const Cloth& cloth)
{
    Mesh mesh = sheet(cloth.columns, cloth.rows, [&](float u, float v) {
        return vec3(cloth.size.x * (u - 0.5f), 0, cloth.size.y * (0.5f - v));
    });
    for (vec3& point : mesh.positions)
        point.y = 0.012f + 0.011f * clouded({point.x * 11, 4, point.z * 5}, 3);
    settle(mesh.positions, cloth);
    iron(mesh.positions, cloth);
    findNormals(mesh);
    return mesh;
}
