#pragma once

#include <QRect>
#include <QTransform>

#include <opencv2/core.hpp>

#include <functional>
#include <memory>
#include <vector>

// How much of a layer shows at each canvas pixel, 0 to 1, in stored orientation: a picture may be
// turned or mirrored to be looked at. Kept in blocks that copies share until one of them is painted
// on, so that a snapshot costs nothing and a stroke only what it touches. Rectangles have their
// origin at the top left and lie inside the mask.
class MaskPixels {
public:
    MaskPixels() = default; // none: shows everywhere
    MaskPixels(QSize size, double value);
    static MaskPixels fromPlane(const cv::Mat& plane); // CV_16UC1 or CV_32FC1

    bool exist() const { return !m_size.isEmpty(); }
    QSize size() const { return m_size; }
    QRect rect() const { return {QPoint(), m_size}; }
    bool isBlack() const { return isFilledWith(0); } // nothing above 0
    bool isWhite() const { return isFilledWith(65535); } // nothing below 1
    quint64 revision() const { return m_revision; } // equal only for the same pixels
    MaskPixels scaledTo(QSize size) const;
    MaskPixels inverted() const;

    // CV_16UC1, 0 to 65535.
    cv::Mat plane() const { return read(rect()); }
    cv::Mat read(QRect rect) const;
    void write(QPoint origin, const cv::Mat& values);
    // From the mask averaged over squares of 2^level pixels, up to level 8. The edge repeats.
    cv::Mat readReduced(QRect rect, int level) const;

    // Changes the pixels of a rectangle in place, a part at a time, many parts side by side.
    void change(QRect rect, const std::function<void(QPoint origin, cv::Mat& part)>& work);

    // CV_32FC1, 0 to 1: a rectangle of a render. The transform leads from its pixels to those of
    // the mask; it only scales and moves. The mask is blurred first by this deviation, in its
    // pixels.
    cv::Mat sampled(QRect rect, const QTransform& toMask, double blur = 0) const;

private:
    class Block;

    bool isFilledWith(quint16 value) const;
    QSize reducedSize(int level) const;
    int columns() const;

    QSize m_size;
    quint64 m_revision = 0;
    std::vector<std::shared_ptr<const Block>> m_blocks; // row by row
};
