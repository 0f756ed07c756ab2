/*
 * Builds tulips in a vase of water, a loose petal and a pot of ivy, and adds them to a Scene as
 * meshes with a look. Leaves and petals are sheets bent by a function of u and v, stems are tubes
 * along a curve, and vessels are outlines turned by lathe. addTulips and addIvy lay out curves
 * around `place`, and the static helpers hang petals or leaves on them. Variation comes from
 * hashes and noise of an index or seed, so the layout repeats exactly.
 */
#include "Things.h"

static const vec3 kYellow(0.93f, 0.62f, 0.10f); // where petals begin

static vec3 around(float angle) { return {std::cos(angle), 0, std::sin(angle)}; }
static vec3 above(float height) { return {0, height, 0}; }

// One of six around the stem's end; `open` bends their tips outwards.
static Mesh tulipPetal(float size, float turned, bool inner, float open, float seed)
{
    // The petal is wrapped around the axis: u picks an angle up to `width` radians either side of
    // `turned`, v the height. At its widest it spans 2 * 0.78 = 1.56 radians while petals stand
    // 1.05 apart, so neighbors overlap and every second one gets a smaller radius to lie behind
    // the others.
    return sheet(26, 34, [=](float u, float v) {
        const float across = 2 * u - 1, up = glm::clamp(v, 0.0f, 1.0f);
        const float belly = std::sin(float(M_PI) * std::pow(up, 0.62f) * 0.80f);
        // max keeps negative numbers out of pow and sqrt, which would give NaN. At v = 1 `point`
        // is 0.988^2.3 = 0.97, which leaves a narrow, blunt tip.
        const float point = std::pow(std::max(0.0f, 1.9f * (v - 0.48f)), 2.3f);
        const float width = 0.78f * std::sqrt(std::max(0.0f, 1 - point)) * smooth(-0.12f, 0.3f, v);
        const float radius = 0.0245f * (0.12f + 0.92f * belly) * (inner ? 0.90f : 1.0f)
            + 0.020f * open * v * v * v;
        const float curled
            = radius * (1 - 0.07f * across * across) + 0.0018f * noise({across * 2, v * 4, seed});
        const float height = 0.062f * v * (1 - 0.05f * across * across);
        return size * (curled * around(turned + across * width) + above(height));
    });
}

static void addTulip(
    Scene& scene, const std::vector<vec3>& stem, float size, vec3 color, float seed)
{
    scene.add(tube(stem, 0.0034f, 0.0030f), leaf({0.13f, 0.22f, 0.05f}));
    const vec3 up = glm::normalize(onCurve(stem, 1) - onCurve(stem, 0.93f));
    const vec3 side = glm::normalize(glm::cross(up, vec3(0.3f, 0.1f, 1)));
    // The columns are the head's x, y and z axes and the stem's end, so y follows the last 7% of
    // the stem. The axes are unit long and at right angles, which turns the petals without
    // stretching them.
    const glm::mat4 head(glm::vec4(side, 0), glm::vec4(up, 0), glm::vec4(glm::cross(side, up), 0),
        glm::vec4(stem.back(), 1));
    const float open = 0.10f + 0.22f * hashed(int(seed), 1);
    for (int i = 0; i < 6; ++i) {
        const float turned = float(M_PI) / 3 * float(i) + seed + 0.12f * hashed(int(seed), i);
        const Mesh mesh = tulipPetal(size, turned, i % 2, open, seed + float(i));
        scene.add(mesh, petal(color, kYellow, seed + float(i)), head);
    }
}

static void addBlade(Scene& scene, const std::vector<vec3>& path, float width, float turned)
{
    const vec3 side = around(turned);
    const Mesh mesh = sheet(16, 60, [=](float u, float v) {
        const float across = 2 * u - 1, along = 0.12f + 0.88f * glm::clamp(v, 0.0f, 1.0f);
        // At the tip the sine of float(M_PI) comes out a hair below zero, and pow of that would be
        // NaN without max. Starting at 0.12 keeps the foot half as wide as the middle.
        const float wide = width * std::pow(std::max(0.0f, std::sin(float(M_PI) * along)), 0.7f);
        const vec3 forward = onCurve(path, v + 0.02f) - onCurve(path, v - 0.02f);
        // The cross product vanishes where the path runs along `side`. addTulips passes a side a
        // quarter turn away from the leaf's direction, so the two stay at right angles.
        const vec3 face = glm::normalize(glm::cross(side, forward));
        const float folded = 0.35f * across * across + 0.08f * std::sin(9 * v + turned) * across;
        return onCurve(path, v) + wide * (across * side + folded * face);
    });
    scene.add(mesh, leaf({0.085f, 0.18f, 0.055f}));
}

static void addVase(Scene& scene, vec3 place)
{
    // The four surfaces share their end points, so no gap opens at the rim or the waterline. Drawn
    // with the radius to the right and height upwards, each outline has the medium of the first
    // index on the right of its path, 1 for air and 1.33 for water, so keep the order of the
    // points.
    constexpr float kWater = 0.125f, kTop = 0.215f;
    const auto add = [&](const std::vector<vec2>& outline, Glass glass) {
        scene.addGlass(lathe(outline), glass, at(place));
    };
    add({{0, 0}, {0.040f, 0}, {0.046f, 0.004f}, {0.050f, 0.02f}, {0.052f, 0.07f}, {0.047f, 0.125f},
            {0.045f, 0.17f}, {0.054f, kTop}, {0.0535f, kTop + 0.0015f}, {0.0515f, kTop}},
        {1, 1.5f, {1, 0.4f, 0.6f}});
    add({{0.0515f, kTop}, {0.0425f, 0.17f}, {0.0443f, kWater}}, {1, 1.5f, {}});
    add({{0.0443f, kWater}, {0.0493f, 0.07f}, {0.047f, 0.02f}, {0.040f, 0.011f}, {0, 0.010f}},
        {1.33f, 1.5f, {}});
    add({{0.0443f, kWater}, {0.042f, kWater - 0.0012f}, {0.02f, kWater - 0.0015f},
            {0, kWater - 0.0015f}},
        {1, 1.33f, {}});
}

void addTulips(Scene& scene, vec3 place)
{
    const vec3 colors[] = {
        {0.88f, 0.17f, 0.12f}, {0.92f, 0.36f, 0.07f}, {0.86f, 0.20f, 0.26f}, {0.93f, 0.50f, 0.28f}};
    constexpr int kFlowers = 11, kLeaves = 8;
    addVase(scene, place);
    for (int i = 0; i < kFlowers; ++i) {
        // 2.4 radians is close to the golden angle, and the root gives flowers equal shares of the
        // disk. Feet stand 2.2 radians further around, so stems cross in the vase; the largest
        // `out`, 0.97, puts a foot 0.033 m from the axis, inside the floor's 0.040.
        const float angle = 2.4f * float(i) + 0.5f, out = std::sqrt((float(i) + 0.4f) / kFlowers);
        const float height = 0.46f - 0.13f * out + 0.03f * hashed(i, 9);
        const vec3 aside = out * around(angle), foot = out * around(angle + 2.2f);
        addTulip(scene,
            {place + 0.034f * foot + above(0.014f),
                place + 0.016f * foot + 0.012f * aside + above(0.11f),
                place + 0.042f * aside + above(0.215f),
                place + 0.10f * aside + above(0.65f * height + 0.05f),
                place + 0.165f * aside + above(height)},
            1.0f + 0.15f * hashed(i, 6), colors[i % 4], float(i) + 0.37f);
    }
    for (int i = 0; i < kLeaves; ++i) {
        const float angle = 2.1f * float(i) + 1.1f;
        const vec3 aside = around(angle), tip = (0.13f + 0.07f * hashed(i, 8)) * aside;
        addBlade(scene,
            {place + 0.02f * aside + above(0.13f), place + 0.038f * aside + above(0.215f),
                place + 0.5f * tip + above(0.31f),
                place + tip + above(0.35f + 0.05f * hashed(i, 3)),
                place + 1.35f * tip + above(0.31f)},
            0.019f, angle + float(M_PI) / 2);
    }
}

void addPetal(Scene& scene, vec3 place, float turned, vec3 color)
{
    const Mesh mesh = sheet(20, 20, [](float u, float v) {
        // `along` stays within 0.06...0.96, where the sine is positive, so the root needs no
        // guard.
        const float x = 2 * u - 1, along = 0.06f + 0.9f * glm::clamp(v, 0.0f, 1.0f);
        const float wide = 0.017f * std::sqrt(std::sin(float(M_PI) * along));
        const float bent = 0.009f * x * x * v + 0.010f * (v - 0.4f) * (v - 0.4f);
        return vec3(wide * x, 0.001f + bent, 0.05f * (v - 0.5f));
    });
    scene.add(mesh, petal(color, kYellow, turned), at(place, turned));
}

static void addIvyLeaf(Scene& scene, vec3 place, vec3 outward, float size, float seed)
{
    const vec3 sway = 0.35f * vec3(noise({seed, 1, 1}), 0, noise({seed, 5, 1}));
    const vec3 down = glm::normalize(outward * 0.55f - above(1) + sway);
    const vec3 side = glm::normalize(glm::cross(down, outward + vec3(0.01f, 0.3f, 0)));
    const vec3 face = glm::cross(side, down);
    const Mesh mesh = sheet(14, 18, [=](float u, float v) {
        const float x = 2 * u - 1, t = glm::clamp(v, 0.0f, 1.0f);
        const float wide = 0.75f * std::pow(t + 0.02f, 0.35f) * std::pow(1.001f - t, 0.72f);
        // Lobes pull the edges back past the stalk: at t = 0 they end 0.16 of the size above the
        // middle, which gives the heart shape.
        const float lobes = 0.16f * std::abs(x) * (1 - t) * (1 - t);
        const float folded = 0.22f * std::abs(x) * wide - 0.25f * t * t;
        return place + size * (down * (t - lobes) + side * x * wide + face * folded);
    });
    const vec3 old(0.055f, 0.15f, 0.045f), young(0.16f, 0.27f, 0.06f);
    scene.add(mesh, leaf(glm::mix(old, young, hashed(int(seed * 13)))));
}

// From the pot over the shelf's edge and down.
static void addVine(Scene& scene, vec3 pot, float angle, float length, int index)
{
    const vec3 aside = around(angle), top = pot + above(0.10f);
    // Vines that leave sideways reach further before they drop. Straight ahead gives 0.02 + 0.10 /
    // 1 = 0.12 m; at angle 0.1 the sum is only 0.40, so the floor of 0.45 holds the reach to 0.24
    // m.
    const float reach
        = 0.02f + 0.10f / std::max(0.45f, std::abs(aside.z) + 0.3f * std::abs(aside.x));
    const auto sway = [&](float row) {
        return vec3(0.05f * noise({float(index) + 0.5f, row, 3}), 0, 0);
    };
    const vec3 over = top + reach * aside - above(0.035f);
    const vec3 middle = over + 0.02f * aside - above(length * 0.5f + 0.05f) + sway(3.5f);
    const vec3 end = middle - above(length * 0.5f) + vec3(0, 0, 0.01f) + sway(9.5f);
    const std::vector<vec3> vine{top, top + 0.055f * aside + above(0.012f), over, middle, end};
    scene.add(tube(vine, 0.0016f, 0.0010f), leaf({0.12f, 0.17f, 0.05f}));

    // addIvy keeps lengths below 0.30 m, which makes 8 to 15 leaves, so index * 31 + i below
    // differs between all leaves of the pot.
    const int leaves = 8 + int(length * 26);
    for (int i = 0; i < leaves; ++i) {
        const float t = (float(i) + 0.6f) / float(leaves), seed = float(index * 31 + i) + 0.41f;
        const float turn = angle + (i % 2 ? 1.1f : -1.1f) + 0.5f * noise({seed, 2, 7});
        // z is at least 0.1, which turns leaves to the room whatever `turn` is.
        const vec3 outward(std::cos(turn), 0, std::abs(std::sin(turn)) * 0.9f + 0.1f);
        const vec3 stalk
            = 0.018f * hashed(i, index, 1) * outward + above(0.012f * hashed(i, index, 2));
        const float size = 0.058f - 0.026f * t + 0.020f * hashed(i, index);
        addIvyLeaf(scene, onCurve(vine, t) + stalk, outward, size, seed);
    }
}

void addIvy(Scene& scene, vec3 place)
{
    const Mesh pot = lathe({{0, 0.002f}, {0.036f, 0}, {0.039f, 0.004f}, {0.050f, 0.075f},
        {0.053f, 0.078f}, {0.053f, 0.092f}, {0.049f, 0.093f}, {0.047f, 0.080f}, {0, 0.078f}});
    scene.add(pot, glaze({0.60f, 0.55f, 0.46f}, {0.42f, 0.33f, 0.24f}, 0.9f), at(place));
    constexpr int kVines = 9;
    for (int i = 0; i < kVines; ++i) {
        const float angle = 0.1f + 2.9f * (float(i) + 0.7f * hashed(i, 2)) / kVines; // to the room
        addVine(scene, place, angle, 0.03f + 0.27f * hashed(i, 21) * hashed(i, 22), i);
    }
}
