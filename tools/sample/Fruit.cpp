/*
 * Models the fruit, the bowl, a cup of tea and a glass bottle, mostly as outlines of (radius,
 * height) in meters turned around the y axis. Each function builds its meshes around the origin
 * and places them with a matrix, so looks can read the object's own coordinates. addFruitBowl also
 * calls addOrange and works out where the oranges rest.
 */
#include "Things.h"

static const vec3 kOrange(0.95f, 0.36f, 0.018f);

void addOrange(Scene& scene, vec3 place, float radius, float turned)
{
    const Mesh ball = sheet(160, 80, [=](float u, float v) {
        // Shape depends only on the direction `out`, which is the same at u = 0 and u = 1, so the
        // seam closes. The origin is the ball's middle, so `place` is a center and not a point of
        // contact.
        const float a = -u * 2 * float(M_PI), b = (v - 0.5f) * float(M_PI);
        const vec3 out(std::cos(b) * std::cos(a), std::sin(b), std::cos(b) * std::sin(a));
        const float pole = std::exp(-(out.x * out.x + out.z * out.z) * 30);
        const float dimple = pole * (out.y > 0 ? 0.05f : 0.015f);
        const float uneven = 0.018f * clouded(out * 1.7f + turned, 2);
        return out * radius * (1 - dimple + uneven) * vec3(1, 0.95f, 1);
    });
    const float rolled = glm::radians(turned * 0.21f - 30);
    // glm::rotate multiplies on the right, so the orange rolls about its own center before it is
    // turned and moved. For example, turned = 12 rolls it by 2.5 - 30 = -27.5 degrees.
    scene.add(ball, citrus(kOrange), glm::rotate(at(place, turned), rolled, vec3(1, 0, 0.4f)));
}

void addHalfOrange(Scene& scene, vec3 place, float radius, float leaning, float turned)
{
    const float r = radius;
    const glm::mat4 matrix = leaned(place, turned, leaning);
    const Mesh skin
        = lathe({{0, -r * 0.95f}, {r * 0.50f, -r * 0.83f}, {r * 0.87f, -r * 0.48f}, {r, 0}});
    // Flesh starts at the rim point where the skin ends, which closes the half. cutCitrus must get
    // the same radius, since it measures rind and core as shares of it.
    const Mesh flesh = lathe({{r, 0}, {r * 0.97f, 0.0006f}, {r * 0.5f, 0.0003f}, {0, 0}});
    scene.add(skin, citrus(kOrange), matrix);
    scene.add(flesh, cutCitrus(r), matrix);
}

void addPear(Scene& scene, vec3 place, float leaning, float turned)
{
    const glm::mat4 matrix = leaned(place, turned, leaning);
    const Mesh body = lathe({{0, 0.004f}, {0.012f, 0.001f}, {0.030f, 0.010f}, {0.0385f, 0.034f},
        {0.033f, 0.060f}, {0.021f, 0.082f}, {0.0165f, 0.098f}, {0.010f, 0.107f}, {0, 0.106f}});
    // The stalk starts at 0.102, below the pear's top at 0.106, so its open end is hidden in the
    // body.
    const std::vector<vec3> stalk{
        {0, 0.102f, 0}, {0.001f, 0.113f, 0}, {0.005f, 0.124f, 0.002f}, {0.011f, 0.132f, 0.002f}};
    scene.add(body, pear(), matrix);
    scene.add(tube(stalk, 0.0016f, 0.0022f), plain({0.10f, 0.055f, 0.025f}, 0.7f), matrix);
}

void addFruitBowl(Scene& scene, vec3 place)
{
    constexpr float kRound = 0.150f, kWall = 0.006f, kFloor = 0.022f; // a part of a ball inside
    // Degrees count from the lowest point of a ball centered at kFloor + kRound. The outline
    // climbs the outer ball, rounds the rim at 61.2 degrees and returns down the inner one to (0,
    // kFloor).
    const auto onBall = [](float radius, float degrees) {
        const float angle = glm::radians(degrees);
        return vec2(radius * std::sin(angle), kFloor + kRound - radius * std::cos(angle));
    };
    std::vector<vec2> outline{
        {0, 0.006f}, {0.040f, 0.006f}, {0.044f, 0}, {0.049f, 0}, {0.050f, 0.008f}};
    for (const float angle : {24.0f, 38.0f, 50.0f, 60.0f})
        outline.push_back(onBall(kRound + kWall, angle));
    outline.push_back(onBall(kRound + kWall * 0.5f, 61.2f));
    for (const float angle : {60.0f, 46.0f, 32.0f, 18.0f, 8.0f, 0.0f})
        outline.push_back(onBall(kRound, angle));
    const Look blue = glaze({0.025f, 0.17f, 0.19f}, {0.10f, 0.36f, 0.34f}, 0.5f);
    scene.add(lathe(outline, 160), blue, at(place));

    // An orange touching the inner ball has its center kReach = 0.1115 m from the ball's center.
    // With kRing = 0.055 that puts it at 0.172 - 0.097 = 0.075 m. The factor 1.428 is just above
    // the root of 2, so neighbors stand 0.0778 m apart, a little over their diameter of 0.077.
    constexpr float kFruit = 0.0385f, kReach = kRound - kFruit, kRing = kFruit * 1.428f;
    const float height = kFloor + kRound - std::sqrt(kReach * kReach - kRing * kRing);
    for (int i = 0; i < 4; ++i) {
        const float angle = float(M_PI) * (0.5f * float(i) + 0.19f);
        const vec3 aside(kRing * std::cos(angle), height, kRing * std::sin(angle));
        addOrange(scene, place + aside, kFruit, 70.0f * float(i) + 12);
    }
    // The fifth lies in the hollow of the four: over the middle of the ring, touching needs a rise
    // of sqrt(0.077^2 - 0.055^2) = 0.054 m.
    addOrange(scene, place + vec3(0.004f, height + 0.0545f, 0), kFruit, 200);
}

void addCup(Scene& scene, vec3 place, float turned)
{
    const Look china = glaze({0.80f, 0.77f, 0.70f}, {0.72f, 0.69f, 0.62f}, 0.25f);
    const Look tea = plain({0.13f, 0.030f, 0.006f}, 0.05f);
    const Mesh saucer = lathe({{0, 0.004f}, {0.035f, 0.003f}, {0.040f, 0.004f}, {0.068f, 0.012f},
        {0.073f, 0.0155f}, {0.072f, 0.0175f}, {0.066f, 0.0145f}, {0.030f, 0.007f}, {0, 0.007f}});
    const Mesh cup = lathe({{0.020f, 0.007f}, {0.022f, 0.010f}, {0.036f, 0.022f}, {0.042f, 0.045f},
        {0.043f, 0.066f}, {0.0425f, 0.0675f}, {0.0405f, 0.066f}, {0.039f, 0.045f}, {0.032f, 0.024f},
        {0, 0.016f}});
    const std::vector<vec3> handle{{0.040f, 0.058f, 0}, {0.058f, 0.060f, 0}, {0.066f, 0.046f, 0},
        {0.056f, 0.030f, 0}, {0.037f, 0.026f, 0}};
    scene.add(saucer, china, at(place));
    scene.add(cup, china, at(place));
    scene.add(tube(handle, 0.0042f, 0.0035f), china, at(place, turned));
    // The tea's edge, at 0.0403, reaches slightly into the china, whose inner wall is at about
    // 0.0399 there, so no gap shows.
    scene.add(lathe({{0.0403f, 0.0575f}, {0.02f, 0.0572f}, {0, 0.0572f}}), tea, at(place));
}

void addBottle(Scene& scene, vec3 place, float height, float width, vec3 absorbed)
{
    constexpr float kWall = 0.0028f;
    // The outline runs up the outside, over the lip and down the inside, so the glass has real
    // thickness. The neck stays open only if width * 0.18 exceeds kWall, that is for widths above
    // 16 mm.
    const float h = height, r = width * 0.5f, neck = r * 0.36f, in = r - kWall;
    const Mesh mesh = lathe({{0, 0.003f}, {r * 0.7f, 0.001f}, {r * 0.96f, 0.004f}, {r, 0.02f},
        {r, h * 0.35f}, {r * 0.96f, h * 0.52f}, {neck * 1.15f, h * 0.70f}, {neck, h * 0.78f},
        {neck, h * 0.94f}, {neck * 1.25f, h * 0.955f}, {neck * 1.25f, h * 0.99f}, {neck * 1.1f, h},
        {neck - kWall, h * 0.985f}, {neck - kWall, h * 0.78f}, {neck, h * 0.69f},
        {in * 0.96f, h * 0.51f}, {in, h * 0.35f}, {in, 0.022f}, {r * 0.8f, 0.009f}, {0, 0.008f}});
    scene.addGlass(mesh, {1, 1.5f, absorbed}, at(place));
}
