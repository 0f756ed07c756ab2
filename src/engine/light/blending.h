#pragma once

#include <opencv2/core.hpp>

#include <array>
#include <string_view>

// How light mixes with what lies below it ("Compositing and Blending Level 1").
enum class BlendMode {
    Normal,
    Multiply,
    ColorBurn,
    Darken,
    Screen,
    Lighten,
    Overlay,
    SoftLight,
    HardLight,
    Difference,
    Subtract,
    Hue,
    Color,
    Luminosity,
    PaintedLight, // of dodge and burn: lighter greys give light, darker ones take it away
};

// In the order of the modes, as documents and looks name them. Painted light has no name.
inline constexpr std::string_view blendModeIdentifiers[]
    = {"Normal", "Multiply", "ColorBurn", "Darken", "Screen", "Lighten", "Overlay", "SoftLight",
        "HardLight", "Difference", "Subtract", "Hue", "Color", "Luminosity"};
BlendMode blendModeNamed(std::string_view identifier); // Normal when unknown

// Mixes the planes of a tile, display values, into those of the tile below. The coverage is what
// mask and picture leave of the amount at each pixel; null means all of it.
void blendOver(std::array<cv::Mat, 3>& below, const std::array<cv::Mat, 3>& above,
    const cv::Mat* coverage, float amount, BlendMode mode);
