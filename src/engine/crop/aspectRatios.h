#pragma once

#include <QSizeF>

// Ratios of a crop rectangle, width to height.
inline constexpr QSizeF KXAspectRatio1x1{1, 1};
inline constexpr QSizeF KXAspectRatio2x3{2, 3}, KXAspectRatio3x2{3, 2};
inline constexpr QSizeF KXAspectRatio3x4{3, 4}, KXAspectRatio4x3{4, 3};
inline constexpr QSizeF KXAspectRatio4x5{4, 5}, KXAspectRatio5x4{5, 4};
inline constexpr QSizeF KXAspectRatio5x7{5, 7}, KXAspectRatio7x5{7, 5};
inline constexpr QSizeF KXAspectRatio8x11{8.5, 11}, KXAspectRatio11x8{11, 8.5};
inline constexpr QSizeF KXAspectRatio9x16{9, 16}, KXAspectRatio16x9{16, 9};
inline constexpr QSizeF KXAspectRatio10x16{10, 16}, KXAspectRatio16x10{16, 10};
inline constexpr QSizeF KXAspectRatioFacebookCover{851, 315};
inline constexpr QSizeF KXAspectRatioFacebookFeed{1200, 630};

// Not proportions but marks: any, that of the picture, that of the picture on its side.
inline constexpr QSizeF KXAspectRatioFreeform{-1, -1}, PSAspectRatioFreeform{-1, -1};
inline constexpr QSizeF KXAspectRatioOriginal{-2, -2}, PSAspectRatioOriginal{-2, -2};
inline constexpr QSizeF KXAspectRatioTransposed{-3, -3}, PSAspectRatioTransposed{-3, -3};
