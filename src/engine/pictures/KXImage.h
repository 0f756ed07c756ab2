#pragma once

#include "pictures/ScreenColors.h"

#include <QImage>
#include <QSizeF>

#include <memory>
#include <mutex>

// A finished picture or mask. It owns its pixels, which callers may patch in place; everything else
// gives new pictures and may be called from any thread.
class KXImage {
public:
    using Ref = std::shared_ptr<KXImage>;

    // Interleaved red, green and blue of 8 or 16 bits or float, or one channel for a mask.
    KXImage(cv::Mat pixels, ColorProfile::Ref colorSpace);
    static Ref fromImage(const QImage& image); // of any kind; null for an empty one

    // Top row first, 3 floats a pixel, or 1 for masks, display-encoded. Converts on first use.
    float* floatImageData();
    quint64 imageWidth() const { return m_size.width(); }
    quint64 imageHeight() const { return m_size.height(); }
    QSizeF size() const { return m_size; }
    bool isMask() const { return m_isMask; }
    const ColorProfile::Ref& colorSpace() const { return m_colorSpace; }
    cv::Mat pixels() const; // shared, at the depth in which they are kept

    // 8 bits for painting, in sRGB or the colors of a screen. Kept until it is wanted for another.
    QImage CGImage(const ScreenColors::Ref& screen = {}) const;

    // Upright after an EXIF orientation. Color space as in ColorProfile::withCode and depth 8, 16
    // or 32; 0 leaves either as it is.
    Ref imageByApplyingOrientation(int orientation, int colorSpace = 0, int depth = 0) const;
    Ref resize(QSizeF size) const;
    Ref tileForRect(QRectF rect, QSizeF size) const; // this region, fitted into the size
    Ref imageWithCropRect(QRectF rect, double cropAngle) const; // turned about its center

    // A converted copy; color space 0 keeps the present one.
    Ref converted(int colorSpace, int depth) const;

private:
    const QSize m_size;
    const bool m_isMask;
    cv::Mat m_pixels;
    ColorProfile::Ref m_colorSpace;
    mutable std::mutex m_lock;
    mutable QImage m_painted;
    mutable ScreenColors::Ref m_screen; // for which it was painted
};
