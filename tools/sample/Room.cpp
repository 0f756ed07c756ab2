/*
 * Builds the fixed parts of the room as rounded blocks, lathed shapes and sheets, and adds them to
 * the scene with their looks. The walls and the window frame take their measures from scene.view
 * and scene.side, and the lamp from scene.lamp, so those must be final before these functions run.
 * Meshes are copied into the scene when added; later changes to the windows or the lamp do not
 * move them.
 */
#include "Things.h"

// low must be below high on every axis, with each side at least twice the rounding of 5 mm, as box
// needs it. The box is made around the origin and then moved to the middle of the two corners.
static void addBlock(Scene& scene, vec3 low, vec3 high, const Look& look)
{
    scene.add(box(high - low, 0.005f), look, at((low + high) * 0.5f));
}

void addRoom(Scene& scene)
{
    const Look wall = plaster({0.40f, 0.43f, 0.39f});
    const Look pale = plaster({0.62f, 0.56f, 0.48f});
    const Window& window = scene.view;
    const Window& side = scene.side;
    const float left = window.corner.x, right = left + window.right.x;
    const float bottom = window.corner.y, top = bottom + window.up.y, out = window.corner.z;
    // Four blocks leave the window open: left and right of it over the full height, then below and
    // above. The last two reach 0.2 into their neighbors, so the rounded edges leave no gap at the
    // joints.
    addBlock(scene, {-2.6f, 0, out}, {left, 2.7f, 0}, wall);
    addBlock(scene, {right, 0, out}, {2.8f, 2.7f, 0}, wall);
    // Ends 0.03 below the opening; the sill from addWindow fills that strip.
    addBlock(scene, {left - 0.2f, 0, out}, {right + 0.2f, bottom - 0.03f, 0}, wall);
    addBlock(scene, {left - 0.2f, top, out}, {right + 0.2f, 2.7f, 0}, wall);
    addBlock(scene, {-2.7f, 0, -0.3f}, {-2.6f, 2.7f, 5}, pale);
    const float low = side.corner.y, high = low + side.up.y, near = side.corner.z + side.right.z;
    // The same four pieces around the side window, here from z = 1.0 to 3.4 and y = 0.6 to 2.4.
    // The wall's x from 2.3 to 2.4 is written out and has to match side.corner.x, which lies on
    // the outer face.
    addBlock(scene, {2.3f, 0, -0.3f}, {2.4f, 2.7f, side.corner.z}, pale);
    addBlock(scene, {2.3f, 0, near}, {2.4f, 2.7f, 5}, pale);
    addBlock(scene, {2.3f, 0, side.corner.z}, {2.4f, low, near}, pale);
    addBlock(scene, {2.3f, high, side.corner.z}, {2.4f, 2.7f, near}, pale);
    addBlock(scene, {-2.7f, 0, 5}, {2.9f, 2.7f, 5.1f}, pale);
    addBlock(scene, {-2.7f, 2.7f, -0.3f}, {2.9f, 2.8f, 5.1f}, pale);
    addBlock(scene, {-2.7f, -0.1f, -0.3f}, {2.9f, 0, 5.1f}, plain({0.20f, 0.12f, 0.07f}, 0.4f));
}

void addWindow(Scene& scene)
{
    const Look paint = plain({0.66f, 0.63f, 0.57f}, 0.35f);
    const Window& window = scene.view;
    const float left = window.corner.x, right = left + window.right.x;
    const float bottom = window.corner.y, top = bottom + window.up.y;
    const float front = -0.10f, back = -0.16f, wide = 0.055f, thin = 0.026f;
    // With the window from 0.93 to 2.35 high, the crossbar sits at 1.924.
    const float middle = (left + right) * 0.5f, bar = bottom + 0.70f * window.up.y;
    addBlock(scene, {left - 0.05f, bottom - 0.03f, -0.20f}, {right + 0.05f, bottom, 0.05f},
        paint); // sill
    addBlock(scene, {left, bottom, back}, {left + wide, top, front}, paint);
    addBlock(scene, {right - wide, bottom, back}, {right, top, front}, paint);
    addBlock(scene, {left, bottom, back}, {right, bottom + wide, front}, paint);
    addBlock(scene, {left, top - wide, back}, {right, top, front}, paint);
    // The post stands 8 mm in front of the frame and the crossbar 10 mm behind it, so their front
    // faces never share a plane.
    addBlock(scene, {middle - wide * 0.6f, bottom, back},
        {middle + wide * 0.6f, top, front + 0.008f}, paint);
    addBlock(scene, {left, bar - thin * 0.5f, back + 0.01f},
        {right, bar + thin * 0.5f, front - 0.01f}, paint);
}

void addTable(Scene& scene, float height)
{
    constexpr float kWidth = 0.155f;
    const Mesh plank = box({3.4f, 0.035f, kWidth - 0.0012f}, 0.0022f);
    const vec3 light(0.40f, 0.225f, 0.105f), dark(0.17f, 0.077f, 0.030f);
    for (int i = 0; i < 12; ++i) {
        // height is the top of the table, so the middle of a plank lies half its thickness,
        // 0.0175, lower. Planks are 1.2 mm narrower than their spacing, which leaves the joints
        // open.
        const vec3 place(0.1f, height - 0.0175f, 0.10f + kWidth * float(i));
        scene.add(plank, wood(light, dark, 0.27f, float(i) + 1.3f), at(place));
    }
}

static Look shadeCloth(const Lamp& lamp)
{
    // The lamp is captured by value, because this look is kept in the scene and called long after
    // addLamp has returned.
    return [lamp](const Point& point) {
        const vec2 uv = point.uv;
        // The first noise changes quickly around the shade and slowly along its height, giving
        // upright threads; the second gives the level ones.
        const float threads
            = clouded({uv.x * 700, uv.y * 12, 0}, 2) + clouded({uv.x * 20, uv.y * 160, 7}, 2);
        const float hem = smooth(0.035f, 0.03f, std::min(uv.y, 1 - uv.y));
        const vec3 glow = lamp.shadeGlow(point.position);
        return Surface{.glow = glow * (1 + 0.09f * threads) * (1 - 0.45f * hem)};
    };
}

void addLamp(Scene& scene, float table)
{
    const Lamp& lamp = scene.lamp;
    // Foot and stem are measured from the table top. The shade below is built straight in room
    // coordinates, since lamp.bottom and lamp.top are heights above the floor; it does not follow
    // a change of the table's height.
    const glm::mat4 place = at({lamp.bulb.x, table, lamp.bulb.z});
    const Mesh foot = lathe({{0, 0}, {0.055f, 0}, {0.058f, 0.004f}, {0.050f, 0.012f},
        {0.075f, 0.05f}, {0.092f, 0.10f}, {0.080f, 0.155f}, {0.045f, 0.195f}, {0.024f, 0.215f},
        {0.021f, 0.228f}, {0.021f, 0.228f}, {0, 0.230f}});
    scene.add(foot, glaze({0.012f, 0.065f, 0.11f}, {0.035f, 0.15f, 0.18f}, 0), place);
    scene.add(
        lathe({{0.013f, 0.22f}, {0.013f, 0.36f}}), metal({0.72f, 0.48f, 0.22f}, 0.25f), place);
    const Mesh shade = sheet(128, 24, [&](float u, float v) {
        // The angle runs backwards so that the normals point away from the bulb.
        const float height = glm::mix(lamp.bottom, lamp.top, v), angle = -u * 2 * float(M_PI);
        const vec3 out = lamp.radiusAt(height) * vec3(std::cos(angle), 0, std::sin(angle));
        return vec3(lamp.bulb.x, height, lamp.bulb.z) + out;
    });
    scene.add(shade, shadeCloth(lamp));
}

void addCurtain(Scene& scene, float left, float right, float floor)
{
    Mesh cloth = sheet(420, 60, [=](float u, float v) {
        // At the top the cloth spans from left to right; at the bottom it keeps 86% of that.
        // Between 1.00 and 1.48 the left edge thus moves to 1.067 while the right one stays.
        const float gathered = glm::mix(1.0f, 0.86f, smooth(0, 1, v));
        const float wave = 2 * float(M_PI) * (u * 6.3f + 0.22f * clouded({u * 5, v * 1.3f, 2}, 2));
        const float deep = 0.030f * (0.75f + 0.5f * noise({u * 4, v * 1.2f, 8}));
        // The doubled wave pushes the cloth sideways within each fold, so the folds are not plain
        // sines.
        const float x = glm::mix(right, left, (1 - u) * gathered) + 0.012f * std::sin(2 * wave);
        const float z = 0.075f + deep * std::sin(wave) + 0.010f * noise({u * 14, v * 5, 3});
        return vec3(x, glm::mix(2.45f, floor, v), z);
    });
    // sheet has set rest to the folded positions. Flat coordinates in their place let the weave
    // follow the folds; this has to happen before the mesh is copied into the scene.
    for (size_t i = 0; i < cloth.rest.size(); ++i)
        cloth.rest[i] = {cloth.uv[i].x * 0.8f, cloth.uv[i].y * 1.6f, 0}; // as on the loom
    const vec3 natural(0.74f, 0.68f, 0.58f);
    scene.add(cloth, linen(natural, natural, 0.42f));
}
