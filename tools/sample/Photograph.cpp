/*
 * Turns one traced picture into three JPEG files that look like a bracketed series from a camera.
 * photograph sets the exposure and the Exif data of each shot, exposed scales the light and adds
 * grain, and encoded rounds it to sRGB bytes. The pixels themselves are left unchanged, so the
 * shots differ only in gain and grain.
 */
#include "Picture.h"

#include <OpenImageIO/imageio.h>
#include <random>

static constexpr float kMiddleGain = 1.6f;
static constexpr float kWhiteBalance[] = {0.95f, 1.0f, 1.12f}; // a little cooler than the lamp

static unsigned char encoded(float light) // sRGB
{
    light = std::clamp(light, 0.0f, 1.0f);
    const float value
        = light < 0.0031308f ? 12.92f * light : 1.055f * std::pow(light, 1 / 2.4f) - 0.055f;
    return static_cast<unsigned char>(std::lround(255 * value));
}

static std::vector<unsigned char> exposed(const Picture& picture, float gain, unsigned seed)
{
    std::minstd_rand random(seed);
    std::normal_distribution<float> grain;
    std::vector<unsigned char> bytes;
    bytes.reserve(picture.pixels.size() * 3);
    for (const Pixel& pixel : picture.pixels) {
        for (int c = 0; c < 3; ++c) {
            const float light = pixel.light[c] * kWhiteBalance[c] * gain;
            // The variance grows with the light above a small constant: the grain's deviation is
            // about 0.0014 at light 1 and 0.00006 in the dark. encoded clamps what falls below
            // zero.
            const float noise
                = std::sqrt(2e-6f * std::max(0.0f, light) + 4e-9f); // of a quiet sensor
            bytes.push_back(encoded(light + noise * grain(random)));
        }
    }
    return bytes;
}

void photograph(const Picture& picture, const std::filesystem::path& folder)
{
    // Bias and seconds must change together: two stops are a factor of 4, so the gains are 0.4,
    // 1.6 and 6.4.
    const struct {
        const char* name;
        float bias, seconds;
        const char* time;
    } shots[] = {
        {"1 dark.jpg", -2, 1 / 60.0f, "2024:09:21 19:04:10"},
        {"2 middle.jpg", 0, 1 / 15.0f, "2024:09:21 19:04:12"},
        {"3 bright.jpg", 2, 4 / 15.0f, "2024:09:21 19:04:14"},
    };
    for (const auto& [name, bias, seconds, time] : shots) {
        OIIO::ImageSpec format(picture.width, picture.height, 3, OIIO::TypeDesc::UINT8);
        format.attribute("Compression", "jpeg:88");
        format.attribute("oiio:ColorSpace", "sRGB");
        format.attribute("Make", "Lyrafen");
        format.attribute("Model", "Sample");
        format.attribute("Orientation", 1);
        format.attribute("DateTime", time);
        format.attribute("Exif:DateTimeOriginal", time);
        format.attribute("Exif:DateTimeDigitized", time);
        format.attribute("ExposureTime", seconds);
        format.attribute("FNumber", 8.0f);
        format.attribute("Exif:PhotographicSensitivity", 100);
        format.attribute("Exif:ExposureBiasValue", bias);
        format.attribute("Exif:FocalLength", 40.0f);
        const std::string path = (folder / name).string();
        const auto file = OIIO::ImageOutput::create(path);
        // Adding 3 gives seeds 1, 3 and 5; converting a negative float to unsigned would be
        // undefined.
        const auto bytes = exposed(picture, kMiddleGain * std::exp2(bias), unsigned(bias + 3));
        // Closing is tested too, since an error may surface only then.
        if (!file || !file->open(path, format) || !file->write_image(format.format, bytes.data())
            || !file->close())
            throw std::runtime_error("cannot write " + path);
    }
}
