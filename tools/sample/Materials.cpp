/*
 * Each factory returns a Look, a closure that works out a Surface from one Point whenever it is
 * called. Parameters are captured by value, so a Look can outlive the call that made it. Patterns
 * come from noise of the point scaled per axis: a factor of 420 gives features about 2.4 mm wide,
 * and unequal factors stretch them into fibers or threads. Plaster reads the position in the
 * scene, other solid patterns read `rest`, and petals, leaves and print read uv.
 */
#include "Materials.h"

#include <opencv2/imgproc.hpp>

static vec3 stirred(vec3 normal, vec3 place, float strength)
{
    // Three distant samples of the noise serve as independent components. Their vector is at most
    // 1.73 long, so a strength below 0.57 can't cancel a unit normal and leave normalize with
    // zero; the looks here use up to 0.14.
    const vec3 slope(noise(place), noise(place + 37.1f), noise(place + 71.7f));
    return glm::normalize(normal + strength * slope);
}

Look plain(vec3 color, float roughness, float translucent)
{
    return [=](const Point&) {
        return Surface{.color = color, .roughness = roughness, .translucent = translucent};
    };
}

Look plaster(vec3 color)
{
    return [=](const Point& point) {
        const vec3 p = point.position;
        const float brushed = clouded(p * vec3(2.2f, 1.6f, 2.2f), 5, 0.6f);
        return Surface{.color = color * (1 + 0.06f * brushed),
            .roughness = 0.75f,
            .gloss = 0.6f,
            .normal = stirred(stirred(point.normal, p * 28.0f, 0.035f), p * 130.0f, 0.05f)};
    };
}

Look wood(vec3 light, vec3 dark, float roughness, float seed)
{
    return [=](const Point& point) {
        // The board is cut from a trunk whose heart runs along x, a few centimeters below the
        // board's middle. Rings are distances from that line at 150 per meter, about 6.7 mm each,
        // and the seed moves both the cut and the heart so that boards differ.
        const vec3 p = point.rest + vec3(seed * 3.7f, 0, 0);
        const float bent = 0.020f * clouded({p.x * 1.3f, seed, p.z * 3}, 3);
        const float heart = 0.07f * (hashed(int(seed * 97)) - 0.5f);
        const float depth = 0.030f + 0.018f * noise({p.x * 0.9f, 5.5f, seed}) + p.y;
        const float radius = glm::length(vec2(p.z + heart + bent, depth)) * 150;
        const float ring = radius + 0.35f * clouded(p * vec3(9, 60, 60), 3);
        const float year = ring - std::floor(ring);
        // Late wood darkens slowly and ends abruptly: `late` is 0.5 at year = 0.5, 1 from 0.85 to
        // 0.90, and 0.5 again at 0.95.
        const float late = smooth(0.15f, 0.85f, year) * (1 - smooth(0.90f, 1.0f, year));
        const float fibers = clouded(p * vec3(14, 420, 420), 3);
        const float pores = smooth(0.35f, 0.75f, noise(p * vec3(45, 900, 900))) * (1 - late);
        const float tone = glm::clamp(
            0.12f + 0.62f * late + 0.20f * fibers + 0.25f * clouded(p * vec3(1, 6, 6), 2), 0.0f,
            1.0f);
        // Fibers can reach 1.5 either way, so a roughness above 0.09 is needed to keep the sum
        // positive.
        return Surface{.color = glm::mix(light, dark, tone) * (1 - 0.35f * pores)
                * (0.88f + 0.24f * hashed(int(seed * 131))),
            .roughness = roughness + 0.06f * fibers + 0.10f * pores,
            .normal = stirred(point.normal, p * vec3(12, 380, 380), 0.018f)};
    };
}

Look linen(vec3 color, vec3 stripes, float translucent)
{
    return [=](const Point& point) {
        const vec3 p = point.rest;
        const float across = clouded({p.x * 900, p.y * 25, p.z * 25}, 2);
        const float along = clouded({p.x * 25, p.y * 900, p.z * 900}, 2);
        const float weave = 1 + 0.13f * (across + along);
        // `beat` is the distance from the middle of a repeat of 11.5 cm. At |x| = 0.0275 it is 0,
        // inside the broad stripe of about 24 mm; at |x| = 0.046 it is 0.0185, on one of the two
        // thin lines beside it.
        const float beat = std::abs(std::fmod(std::abs(p.x) + 0.03f, 0.115f) - 0.0575f);
        const float striped
            = smooth(0.0125f, 0.0115f, beat) + smooth(0.0020f, 0.0012f, std::abs(beat - 0.0185f));
        return Surface{.color = glm::mix(color, stripes, std::min(1.0f, striped)) * weave,
            .roughness = 0.85f,
            .gloss = 0.35f,
            .translucent = translucent,
            .normal = stirred(point.normal, p * 700.0f, 0.14f)};
    };
}

Look glaze(vec3 color, vec3 edge, float speckles)
{
    return [=](const Point& point) {
        const vec3 p = point.rest;
        const float pooled = clouded(p * vec3(26, 12, 26), 4);
        const float dots = speckles * smooth(0.55f, 0.68f, noise(p * 420.0f));
        const vec3 body = glm::mix(color, edge, glm::clamp(0.35f + 0.6f * pooled, 0.0f, 1.0f));
        return Surface{.color = glm::mix(body, vec3(0.06f, 0.035f, 0.02f), dots),
            .roughness = 0.13f,
            .gloss = 1.25f,
            .normal = stirred(point.normal, p * 55.0f, 0.018f)};
    };
}

Look metal(vec3 color, float roughness)
{
    return [=](const Point& point) {
        return Surface{.color = color,
            .roughness = roughness + 0.05f * clouded(point.rest * 60.0f, 3),
            .metal = 1};
    };
}

static cv::Mat lettered(const char* text)
{
    const cv::Size size = cv::getTextSize(text, cv::FONT_HERSHEY_TRIPLEX, 2, 4, nullptr);
    // putText takes the baseline, set here at height + 2, so only a few rows remain below it. That
    // suits capitals; letters with tails would be cut off.
    cv::Mat letters = cv::Mat::zeros(size + cv::Size(0, 6), CV_8U);
    cv::putText(
        letters, text, {0, size.height + 2}, cv::FONT_HERSHEY_TRIPLEX, 2, 255, 4, cv::LINE_AA);
    return letters;
}

// Gold on the spine of a standing book, which looks to +z; the title runs downwards.
static std::function<bool(vec3)> gilding(vec3 size, int which)
{
    static constexpr const char* kTitles[] = {"THE BAY", "EVENINGS", "LIGHT", "TULIPS", "SEA WINDS",
        "GARDENS", "POEMS", "TRAVELS", "COLORS", "LETTERS", "ATLAS"};
    // A negative `which` would index before the array, so bookCloth needs a seed that isn't
    // negative.
    const cv::Mat letters = lettered(kTitles[which % int(std::size(kTitles))]);
    const float ratio = float(letters.cols) / float(letters.rows);
    // Letters are limited by the spine's thickness, and the title to half the book's height.
    // Centered 0.12 above the middle, the longest ends at 0.5 + 0.12 + 0.25 = 0.87 of the height,
    // just short of the gold band that starts at 0.888.
    const float tall = std::min({0.012f, size.x * 0.42f, size.y * 0.5f / ratio});
    // Copying a cv::Mat shares its counted pixels, so the letters live as long as this function
    // does.
    return [=](vec3 p) {
        const float height = p.y / size.y + 0.5f, end = std::min(height, 1 - height);
        if (p.z < size.z * 0.5f - 0.004f)
            return false;
        if (std::abs(end - 0.09f) < 0.004f || std::abs(end - 0.11f) < 0.002f)
            return true;
        // Letters lie on their side: x grows as p.y falls, and the tops of letters point to +x.
        // The tests on x and y must come before at(), which doesn't check its indices in release
        // builds.
        const float x = (0.12f * size.y - p.y) / (tall * ratio) + 0.5f, y = 0.5f - p.x / tall;
        return x >= 0 && x < 1 && y >= 0 && y < 1
            && letters.at<uchar>(int(y * float(letters.rows)), int(x * float(letters.cols))) > 127;
    };
}

Look bookCloth(vec3 color, vec3 size, float seed)
{
    // gilding runs once here, so the title is drawn once per look and not for each point.
    return [=, isGold = gilding(size, int(seed))](const Point& point) {
        const vec3 p = point.rest;
        if (isGold(p))
            return Surface{.color = {0.75f, 0.50f, 0.20f}, .roughness = 0.35f, .metal = 1};
        const float woven = clouded(p * 900.0f, 2);
        const float worn = smooth(0.1f, 0.9f, clouded(p * 30.0f + seed, 4));
        return Surface{.color = color * (1 + 0.18f * woven + 0.35f * worn),
            .roughness = 0.62f,
            .gloss = 0.7f,
            .normal = stirred(point.normal, p * 800.0f, 0.10f)};
    };
}

Look pages()
{
    return [](const Point& point) {
        const vec3 p = point.rest;
        // Noise changes quickly only along x, the book's thickness, which draws the edges of
        // stacked sheets.
        const float leaves = clouded({p.x * 2600, p.y * 12, p.z * 12}, 2);
        return Surface{.color = vec3(0.74f, 0.66f, 0.50f) * (1 + 0.28f * leaves),
            .roughness = 0.9f,
            .gloss = 0.3f};
    };
}

Look printed(float seed)
{
    return [=](const Point& point) {
        const float x = point.uv.x * 0.15f, y = point.uv.y * 0.21f;
        const float line = y / 0.0062f, row = std::floor(line);
        // About one row in six stops early, 5 to 11 cm from the left, like the end of a paragraph;
        // the others run to the margin at 13.1 cm.
        const float end
            = hashed(int(row), int(seed)) < 0.16f ? 0.05f + 0.06f * hashed(int(row), 2) : 0.131f;
        const bool text = x > 0.019f && x < end && y > 0.022f && y < 0.188f;
        // Letters fill the first 42% of each row of 6.2 mm, and low values of the noise leave the
        // gaps between words.
        const bool letters = line - row < 0.42f && noise({x * 420, row * 7, seed}) > -0.42f;
        const float ink = text && letters ? 0.62f + 0.2f * noise({x * 1500, y * 1500, seed}) : 0;
        return Surface{.color = vec3(0.78f, 0.72f, 0.60f) * (1 - ink),
            .roughness = 0.8f,
            .gloss = 0.4f,
            .translucent = 0.08f};
    };
}

Look citrus(vec3 color)
{
    return [=](const Point& point) {
        const vec3 p = point.rest;
        const float pits = smooth(0.25f, 0.75f, noise(p * 520.0f));
        const float ripe = clouded(p * 28.0f, 3);
        // The stem's mark sits around the axis on the upper half only, so the skin of a half
        // orange, which lies below y = 0, has none.
        const float stem
            = smooth(0.0045f, 0.002f, glm::length(vec2(p.x, p.z))) * (p.y > 0 ? 1.0f : 0.0f);
        const vec3 skin = color * vec3(1, 1 + 0.12f * ripe, 1) * (1 - 0.08f * pits);
        return Surface{.color = glm::mix(skin, vec3(0.12f, 0.15f, 0.04f), stem),
            .roughness = 0.36f,
            .normal = stirred(point.normal, p * 430.0f, 0.11f)};
    };
}

Look cutCitrus(float radius)
{
    return [=](const Point& point) {
        const vec3 p = point.rest;
        const float out = glm::length(vec2(p.x, p.z)) / radius;
        // The angle is counted in ten segments, and the added 10 keeps it positive for fmod. Where
        // atan2 jumps from pi to -pi the count jumps by exactly 10, so walls stay continuous
        // there.
        const float turn
            = std::atan2(p.z, p.x) / (2 * float(M_PI)) * 10 + 10 + 0.08f * noise(p * 90.0f);
        // Multiplying the distance to the nearest wall by `out` keeps walls equally thick from
        // core to rind, instead of widening outwards with the segments.
        const float wall = std::min(std::fmod(turn, 1.0f), 1 - std::fmod(turn, 1.0f)) * out;
        const float flesh
            = smooth(0.022f, 0.05f, wall) * smooth(0.90f, 0.87f, out) * smooth(0.08f, 0.13f, out);
        const float cells = noise({std::floor(turn) * 5, out * 14, turn * 60});
        const vec3 rind = out > 0.95f ? vec3(0.9f, 0.33f, 0.02f) : vec3(0.88f, 0.70f, 0.42f);
        return Surface{
            .color = glm::mix(rind, vec3(0.92f, 0.30f, 0.025f) * (1 + 0.22f * cells), flesh),
            .roughness = glm::mix(0.6f, 0.16f, flesh),
            .translucent = 0.15f,
            .normal = stirred(point.normal, p * 260.0f, 0.10f * flesh)};
    };
}

Look pear()
{
    return [](const Point& point) {
        const vec3 p = point.rest;
        // The blush is on the pear's +x side, so `turned` in addPear decides whether it is seen.
        const float blush = smooth(-0.2f, 0.9f, p.x * 22 + 0.6f * clouded(p * 20.0f, 4));
        const float freckles = smooth(0.5f, 0.7f, noise(p * 480.0f));
        const vec3 skin
            = glm::mix(vec3(0.42f, 0.46f, 0.07f), vec3(0.62f, 0.15f, 0.05f), 0.75f * blush);
        return Surface{.color = glm::mix(skin, vec3(0.30f, 0.19f, 0.07f), 0.5f * freckles),
            .roughness = 0.34f};
    };
}

Look petal(vec3 color, vec3 base, float seed)
{
    return [=](const Point& point) {
        const float veins = clouded({point.uv.x * 46, point.uv.y * 3, seed}, 3);
        // The base color is full at uv.y = 0 and gone by about 0.42; veins move that limit to give
        // it a ragged edge.
        const float flame = smooth(0.42f, 0.0f, point.uv.y + 0.10f * veins);
        const float edge = smooth(0.30f, 0.5f, std::abs(point.uv.x - 0.5f));
        return Surface{
            .color = glm::mix(color * (1 + 0.16f * veins), base, std::max(flame, 0.35f * edge)),
            .roughness = 0.5f,
            .gloss = 0.7f,
            .translucent = 0.48f};
    };
}

Look leaf(vec3 color)
{
    return [=](const Point& point) {
        // Nothing here depends on a seed, so leaves of one color share the same veins.
        const float veins = clouded({point.uv.x * 60, point.uv.y * 2, 1}, 2);
        const float rib = smooth(0.04f, 0.0f, std::abs(point.uv.x - 0.5f));
        return Surface{.color = color * (1 + 0.22f * veins + 0.35f * rib),
            .roughness = 0.38f,
            .translucent = 0.35f};
    };
}
