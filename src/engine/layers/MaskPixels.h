#pragma once

#include "pictures/Tile.h"

#include <memory>
#include <vector>

// How much of a layer shows at each canvas pixel, 0 to 1. Kept in blocks that copies share until
// one of them is painted on, so that a snapshot costs nothing and a stroke only what it touches.
class MaskPixels {
public:
    MaskPixels() = default; // none: shows everywhere
    MaskPixels(QSize size, double value);
    static MaskPixels fromPlane(const cv::Mat& plane); // CV_16UC1 or CV_32FC1

    bool exist() const { return !m_size.isEmpty(); }
    QSize size() const { return m_size; }
    bool isBlack() const; // nothing above 0
    quint64 revision() const { return m_revision; } // equal only for the same pixels

    cv::Mat plane() const; // CV_16UC1, everything

    // Of a rectangle, top left origin, that lies inside: CV_16UC1.
    cv::Mat read(QRect rect) const;
    void write(QPoint origin, const cv::Mat& values);

    // CV_32FC1, 0 to 1, as a render of this scale sees that rectangle of it.
    cv::Mat sampled(QRect rect, const Place& place) const;

private:
    static constexpr int blockSide = 256;
    struct Block {
        cv::Mat pixels; // empty where one value holds for all
        quint16 value = 0;
    };

    QSize m_size;
    quint64 m_revision = 0;
    std::vector<std::shared_ptr<const Block>> m_blocks; // row by row
};
