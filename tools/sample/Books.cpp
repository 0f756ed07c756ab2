#include "Things.h"

void addBook(Scene& scene, const glm::mat4& place, vec3 size, vec3 color, float seed)
{
    constexpr float kBoard = 0.0028f;
    const Look cloth = bookCloth(color, size, seed);
    const auto part = [&](vec3 center, vec3 extent, float rounding, const Look& look) {
        Mesh mesh = placed(box(extent, rounding), at(center));
        mesh.rest = mesh.positions;
        scene.add(mesh, look, place);
    };
    const float side = (size.x - kBoard) * 0.5f;
    part({-side, 0, 0}, {kBoard, size.y, size.z}, 0.0012f, cloth);
    part({side, 0, 0}, {kBoard, size.y, size.z}, 0.0012f, cloth);
    part({0, 0, size.z * 0.5f - 0.003f}, {size.x, size.y, 0.006f}, 0.0028f, cloth);
    part({0, 0, -0.002f}, size - vec3(2 * kBoard, 0.007f, 0.008f), 0.0005f, pages());
}

static void addOpenHalf(Scene& scene, const glm::mat4& place, float side, float thick)
{
    constexpr float kWidth = 0.15f, kHeight = 0.21f, kCover = 0.003f;
    const auto top = [=](float out) { // out from the fold
        const float arched = (1 - std::exp(-out * 16)) * (1 - 0.22f * out);
        return 0.005f + thick * arched + 0.0035f * std::sin(out * 3.1f);
    };
    const auto page = [=](float u, float v) {
        const float out = side > 0 ? u : 1 - u; // so that the text isn't mirrored
        return vec3(side * kWidth * out, top(out), kHeight * (v - 0.5f));
    };
    scene.add(sheet(60, 4, page), printed(3 + side), place);

    const auto addEdge = [&](const Form& form) {
        Mesh mesh = sheet(60, 2, form);
        for (vec3& point : mesh.rest)
            point = {point.y, point.x, point.z}; // the leaves lie
        scene.add(mesh, pages(), place);
    };
    for (const float end : {-0.5f, 0.5f}) {
        addEdge([=](float u, float v) {
            return vec3(side * kWidth * u, glm::mix(kCover, top(u), v), kHeight * end);
        });
    }
    addEdge([=](float u, float v) {
        const float out = kWidth + 0.002f * (1 - v);
        return vec3(side * out, glm::mix(kCover, top(1), v), kHeight * (u - 0.5f));
    });

    const vec3 cover(kWidth + 0.005f, kCover, kHeight + 0.008f);
    scene.add(placed(box(cover, 0.0012f), at({side * cover.x * 0.5f, kCover * 0.5f, 0})),
        bookCloth({0.36f, 0.05f, 0.035f}, vec3(9), 60), place);
}

void addOpenBook(Scene& scene, vec3 place, float turned)
{
    addOpenHalf(scene, at(place, turned), -1, 0.010f);
    addOpenHalf(scene, at(place, turned), 1, 0.015f);
}

void addSpectacles(Scene& scene, vec3 place, float turned)
{
    constexpr float kWire = 0.0019f;
    const glm::mat4 matrix = at(place, turned);
    const Look horn = plain({0.055f, 0.022f, 0.010f}, 0.18f);
    const Mesh lens = lathe(
        {{0, -0.0007f}, {0.0225f, -0.0005f}, {0.0226f, 0}, {0.0225f, 0.0005f}, {0, 0.0007f}});
    for (const float side : {-1.0f, 1.0f}) {
        const vec3 center(side * 0.033f, 0.022f, 0);
        std::vector<vec3> rim;
        for (int i = 0; i <= 16; ++i) {
            const float angle = float(M_PI) / 8 * float(i);
            rim.push_back(center + vec3(0.0235f * std::cos(angle), 0.0205f * std::sin(angle), 0));
        }
        scene.add(tube(rim, kWire, kWire), horn, matrix);
        const glm::mat4 upright = glm::rotate(at(center), glm::radians(90.0f), vec3(1, 0, 0));
        scene.addGlass(lens, {1, 1.5f, {}}, matrix * glm::scale(upright, vec3(1, 1, 0.87f)));
        const std::vector<vec3> temple{{side * 0.056f, 0.030f, -0.002f},
            {side * 0.065f, 0.031f, -0.006f}, {side * 0.067f, 0.026f, -0.05f},
            {side * 0.066f, 0.017f, -0.10f}, {side * 0.064f, 0.002f, -0.135f}};
        scene.add(tube(temple, kWire, kWire), horn, matrix);
    }
    const std::vector<vec3> bridge{{-0.0105f, 0.026f, 0}, {-0.004f, 0.031f, 0.001f},
        {0.004f, 0.031f, 0.001f}, {0.0105f, 0.026f, 0}};
    scene.add(tube(bridge, kWire, kWire), horn, matrix);
}

void addShelf(Scene& scene)
{
    constexpr float kHeight = 1.555f;
    const vec3 colors[] = {{0.30f, 0.045f, 0.03f}, {0.04f, 0.10f, 0.17f}, {0.50f, 0.36f, 0.15f},
        {0.05f, 0.13f, 0.09f}, {0.55f, 0.47f, 0.34f}, {0.36f, 0.11f, 0.035f},
        {0.09f, 0.055f, 0.10f}, {0.06f, 0.20f, 0.21f}};
    scene.add(box({0.95f, 0.028f, 0.21f}, 0.003f),
        wood({0.36f, 0.20f, 0.09f}, {0.15f, 0.07f, 0.03f}, 0.35f, 21.7f),
        at({-0.94f, kHeight - 0.014f, 0.105f}));

    float x = -1.39f;
    for (int i = 0; x < -0.70f; ++i) {
        const vec3 size(0.020f + 0.026f * hashed(i, 1), 0.185f + 0.075f * hashed(i, 2),
            0.13f + 0.03f * hashed(i, 4));
        const vec3 center(x + size.x * 0.5f, kHeight + size.y * 0.5f, 0.02f + size.z * 0.5f);
        const vec3 color = colors[size_t(hashed(i, 3) * 7.99f)];
        addBook(scene, at(center, 1.5f * (hashed(i, 5) - 0.5f)), size, color, float(i));
        x += size.x + 0.0015f;
    }
    const glm::mat4 last = leaned({x + 0.037f, kHeight + 0.1005f, 0.10f}, 0, 13);
    addBook(scene, last, {0.024f, 0.20f, 0.14f}, colors[0], 40);
    addIvy(scene, {-0.535f, kHeight, 0.115f});
}
