/*
 * Puts the evening scene together and holds the lamp's light on its shade. evening first builds
 * the room and its furniture, then lays things on the table and the sill by handing each helper
 * the height it stands on. The places of things that touch are worked out by hand, so moving or
 * resizing one means correcting those that rest on it.
 */
#include "Scene.h"

#include "Things.h"

float Lamp::radiusAt(float height) const
{
    // Linear and not clamped: halfway up, at 1.175, the radius is 0.13.
    return glm::mix(bottomRadius, topRadius, (height - bottom) / (top - bottom));
}

vec3 Lamp::shadeGlow(vec3 point) const
{
    const vec3 way = point - bulb;
    const float distance2 = glm::dot(way, way);
    // The cosine of the light on an upright cloth; the slant of the shade is left out.
    const float facing = glm::length(vec2(way.x, way.z)) / std::sqrt(distance2);
    const vec3 cloth(0.78f, 0.56f, 0.34f);
    // The pi of the bulb's disk cancels the pi of the scattering. At the bulb's height the cloth
    // is 0.131 away, which makes red about 420 * 0.0456 * 0.78 * 0.36 = 5.4.
    return bulbGlow * bulbRadius * bulbRadius * facing / distance2 * cloth * 0.36f;
}

static void layCloth(Scene& scene, vec3 place, float turned, vec2 bowl)
{
    const glm::mat4 matrix = at(place, turned);
    // bowl is given in the room as x and z, but press is asked in the cloth's own coordinates,
    // before it is turned and placed.
    const vec3 under = vec3(glm::inverse(matrix) * glm::vec4(bowl.x, place.y, bowl.y, 1));
    const auto press = [=](vec2 point) { // the bowl's foot
        // Flat at 1.4 mm under the foot, then rising by half the distance: 4 cm outside the foot
        // the cloth may stand 21.4 mm high.
        return 0.0014f
            + 0.5f * std::max(0.0f, glm::distance(point, vec2(under.x, under.z)) - 0.060f);
    };
    const Mesh cloth = fallen({{0.62f, 0.44f}, {0.90f, 0.96f}, 160, 104, press});
    scene.add(cloth, linen({0.70f, 0.64f, 0.53f}, {0.07f, 0.13f, 0.24f}, 0.1f), matrix);
}

static void layBooks(Scene& scene, vec3 place)
{
    const auto lying = [&](vec3 aside, float turned) { // the spine to the front
        // The quarter turn comes first and lays the thickness, the x of the size, upright; then
        // the book is turned on the table.
        return glm::rotate(at(place + aside, turned), glm::radians(90.0f), vec3(0, 0, 1));
    };
    // Each height is the thickness of the books below plus half its own: 0.018, 0.036 + 0.0145,
    // 0.065 + 0.0115. The cup stands on the sum, 0.088.
    addBook(scene, lying({0, 0.018f, 0}, 8), {0.036f, 0.25f, 0.175f}, {0.045f, 0.11f, 0.13f}, 51);
    addBook(scene, lying({-0.01f, 0.0505f, 0.005f}, -5), {0.029f, 0.225f, 0.16f},
        {0.42f, 0.09f, 0.035f}, 52);
    addBook(scene, lying({0, 0.0765f, 0}, 14), {0.023f, 0.20f, 0.14f}, {0.52f, 0.40f, 0.20f}, 53);
    addCup(scene, place + vec3(0, 0.088f, 0), -35);
}

static void layFruit(Scene& scene, float table)
{
    // 0.2 mm above the pressed cloth of layCloth.
    const vec3 bowl(-0.02f, table + 0.0016f, 0.96f);
    layCloth(scene, {0, table, 1.04f}, -12, {bowl.x, bowl.z});
    addFruitBowl(scene, bowl);
    addHalfOrange(scene, {0.13f, table + 0.034f, 1.13f}, 0.037f, -50, -72);
    addPear(scene, {-0.20f, table + 0.006f, 1.08f}, 4, 40);
}

static void layFlowers(Scene& scene, float table)
{
    addTulips(scene, {0.55f, table, 0.70f});
    addPetal(scene, {0.42f, table, 0.80f}, 30, {0.88f, 0.17f, 0.12f});
    addPetal(scene, {0.66f, table, 0.83f}, 110, {0.92f, 0.36f, 0.07f});
}

static void layBottles(Scene& scene, float sill)
{
    addBottle(scene, {-0.17f, sill, -0.03f}, 0.25f, 0.075f, {500, 130, 60});
    addBottle(scene, {-0.06f, sill, -0.045f}, 0.17f, 0.085f, {50, 200, 800});
    addBottle(scene, {0.04f, sill, -0.02f}, 0.20f, 0.060f, {420, 60, 250});
}

Scene evening()
{
    constexpr float kTable = 0.75f;
    Scene scene;
    addRoom(scene);
    addWindow(scene);
    addCurtain(scene, 1.00f, 1.48f, 0.70f);
    addShelf(scene);
    addTable(scene, kTable);
    addLamp(scene, kTable);
    layBooks(scene, {-0.30f, kTable, 0.80f});
    layFruit(scene, kTable);
    layFlowers(scene, kTable);
    // The window's lower edge is also the top of the sill board.
    layBottles(scene, scene.view.corner.y);
    addOpenBook(scene, {0.50f, kTable, 1.06f}, 16);
    addSpectacles(scene, {0.53f, kTable + 0.019f, 1.07f}, 150);
    return scene;
}
