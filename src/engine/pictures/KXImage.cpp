#include "pictures/KXImage.h"

#include "pictures/converting.h"

#include <QColorSpace>

#include <opencv2/imgproc.hpp>

KXImage::KXImage(cv::Mat pixels, ColorProfile::Ref colorSpace)
    : m_size(pixels.cols, pixels.rows)
    , m_isMask(pixels.channels() == 1)
    , m_pixels(std::move(pixels))
    , m_colorSpace(std::move(colorSpace))
{
}

KXImage::Ref KXImage::fromImage(const QImage& image)
{
    if (image.isNull())
        return {};

    const bool isDeep = image.depth() > 32;
    QImage colors = image.convertToFormat(isDeep ? QImage::Format_RGBX64 : QImage::Format_RGB888);
    const cv::Mat pixels(colors.height(), colors.width(), isDeep ? CV_16UC4 : CV_8UC3,
        colors.bits(), colors.bytesPerLine());
    cv::Mat copy;
    if (isDeep)
        cv::cvtColor(pixels, copy, cv::COLOR_RGBA2RGB);
    else
        copy = pixels.clone();
    const auto profile = ColorProfile::fromICC(image.colorSpace().iccProfile());
    return std::make_shared<KXImage>(copy, profile ? profile : ColorProfile::sRGB());
}

float* KXImage::floatImageData()
{
    const std::lock_guard lock(m_lock);
    m_painted = {}; // the caller may patch what it gets
    if (m_pixels.depth() != CV_32F || !m_pixels.isContinuous())
        m_pixels = convertedPixels(m_pixels, m_colorSpace, m_colorSpace, 32);
    return m_pixels.ptr<float>();
}

cv::Mat KXImage::pixels() const
{
    const std::lock_guard lock(m_lock);
    return m_pixels;
}

static QImage paintedMask(const cv::Mat& mask)
{
    QImage image(mask.cols, mask.rows, QImage::Format_Grayscale8);
    const cv::Mat grey = convertedPixels(mask, {}, {}, 8);
    for (int y = 0; y < mask.rows; ++y)
        std::copy_n(grey.ptr(y), mask.cols, image.scanLine(y));
    return image;
}

static QImage paintedPicture(
    const cv::Mat& pixels, const ColorProfile::Ref& profile, const ScreenColors::Ref& screen)
{
    const ColorProfile::Ref shown = screen ? screen->profile() : ColorProfile::sRGB();
    QImage image(pixels.cols, pixels.rows, QImage::Format_RGB32);
    cv::Mat painted(
        pixels.rows, pixels.cols, CV_8UC4, image.bits(), image.bytesPerLine()); // blue comes first
    forEachStrip(pixels, [&](cv::Range rows) {
        Tile tile = tileOfRows(pixels, rows);
        if (profile != shown) {
            profile->toWorking(tile);
            if (screen)
                screen->fromWorking(tile);
            else
                shown->fromWorking(tile);
        }
        std::array<cv::Mat, 4> channels;
        for (int channel = 0; channel < 3; ++channel)
            tile.planes[channel].convertTo(channels[2 - channel], CV_8U, 255);
        channels[3] = cv::Mat(rows.size(), pixels.cols, CV_8UC1, cv::Scalar(255));
        cv::Mat strip = painted.rowRange(rows);
        cv::merge(channels.data(), 4, strip);
    });
    return image;
}

QImage KXImage::CGImage(const ScreenColors::Ref& screen) const
{
    const std::lock_guard lock(m_lock);
    const bool isKept = !m_painted.isNull() && (isMask() || m_screen == screen);
    if (!isKept && !m_pixels.empty())
        m_painted
            = isMask() ? paintedMask(m_pixels) : paintedPicture(m_pixels, m_colorSpace, screen);
    m_screen = screen;
    return m_painted;
}

static cv::Mat uprightPixels(const cv::Mat& pixels, int orientation)
{
    const bool isLying = orientation >= 5 && orientation <= 8;
    const bool flipsRows
        = orientation == 3 || orientation == 4 || orientation == 7 || orientation == 8;
    const bool mirrors
        = orientation == 2 || orientation == 3 || orientation == 6 || orientation == 7;
    cv::Mat result(
        isLying ? pixels.cols : pixels.rows, isLying ? pixels.rows : pixels.cols, pixels.type());
    forEachStrip(result, [&](cv::Range rows) {
        const int count = isLying ? pixels.cols : pixels.rows;
        const cv::Range from = flipsRows ? cv::Range(count - rows.end, count - rows.start) : rows;
        cv::Mat strip = result.rowRange(rows);
        if (isLying)
            cv::transpose(pixels.colRange(from), strip);
        else
            pixels.rowRange(from).copyTo(strip);
        if (flipsRows || mirrors)
            cv::flip(strip, strip, flipsRows && mirrors ? -1 : flipsRows ? 0 : 1);
    });
    return result;
}

KXImage::Ref KXImage::imageByApplyingOrientation(int orientation, int colorSpace, int depth) const
{
    const Ref image = std::make_shared<KXImage>(uprightPixels(pixels(), orientation), m_colorSpace);
    return colorSpace || depth ? image->converted(colorSpace, depth) : image;
}

KXImage::Ref KXImage::converted(int colorSpace, int depth) const
{
    const cv::Mat own = pixels();
    const auto profile = colorSpace ? ColorProfile::withCode(colorSpace) : m_colorSpace;
    return std::make_shared<KXImage>(
        convertedPixels(own, m_colorSpace, profile, depth ? depth : depthOfPixels(own)), profile);
}

static cv::Size wholeSize(QSizeF size)
{
    return {std::max(qRound(size.width()), 1), std::max(qRound(size.height()), 1)};
}

// Shrinks by the mean of what falls together; grows along smooth curves.
static cv::Mat scaled(const cv::Mat& pixels, cv::Size size)
{
    cv::Mat small, result;
    cv::resize(pixels, small,
        {std::min(size.width, pixels.cols), std::min(size.height, pixels.rows)}, 0, 0,
        cv::INTER_AREA);
    if (small.size() == size)
        return small;
    cv::resize(small, result, size, 0, 0, cv::INTER_CUBIC);
    return result;
}

KXImage::Ref KXImage::resize(QSizeF size) const
{
    if (m_size.isEmpty())
        return {};
    return std::make_shared<KXImage>(scaled(pixels(), wholeSize(size)), m_colorSpace);
}

KXImage::Ref KXImage::tileForRect(QRectF rect, QSizeF size) const
{
    const QRect fromTop
        = QRectF(rect.x(), m_size.height() - rect.bottom(), rect.width(), rect.height()).toRect()
        & QRect({}, m_size);
    if (fromTop.isEmpty())
        return {};
    const cv::Rect part(fromTop.x(), fromTop.y(), fromTop.width(), fromTop.height());
    return std::make_shared<KXImage>(scaled(pixels()(part), wholeSize(size)), m_colorSpace);
}

KXImage::Ref KXImage::imageWithCropRect(QRectF rect, double cropAngle) const
{
    if (m_size.isEmpty())
        return {};
    const cv::Size size = wholeSize(rect.size());
    const double cosine = std::cos(cropAngle), sine = std::sin(cropAngle);
    const double halfWidth = (size.width - 1) / 2.0, halfHeight = (size.height - 1) / 2.0;
    const double x = rect.center().x() - 0.5, y = m_size.height() - rect.center().y() - 0.5;
    const cv::Matx23d toPicture(cosine, sine, x - cosine * halfWidth - sine * halfHeight, //
        -sine, cosine, y + sine * halfWidth - cosine * halfHeight);
    cv::Mat result;
    cv::warpAffine(pixels(), result, toPicture, size, cv::INTER_CUBIC | cv::WARP_INVERSE_MAP,
        cv::BORDER_REPLICATE);
    return std::make_shared<KXImage>(result, m_colorSpace);
}
