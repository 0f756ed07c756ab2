#pragma once

#include "layers/BrushStroke.h"
#include "light/Tile.h"

// A picture in working colors onto which parts of it are stamped. Copies share all that is equal in
// them, so that each step of a history keeps only what it changed. Rectangles have their origin at
// the top left.
class StampedPicture {
public:
    explicit StampedPicture(const cv::Mat& pixels); // CV_16UC3

    QSize size() const { return m_planes[0].size(); }
    bool hasStamps() const { return !m_planes[Stamped].isBlack(); }

    // Pixels of a render, which lie in the picture as the transform tells; it scales and moves.
    Tile sampled(QRect rect, const QTransform& toPicture) const;

    // Only what is stamped, with alpha, CV_16UC4: shows this picture when it lies over the
    // original.
    cv::Mat stamps(const StampedPicture& original) const;

    StampedPicture asStamp() const; // the same pixels, all of them stamped

private:
    friend class StampStroke;
    enum Plane { Red, Green, Blue, Stamped };

    std::array<MaskPixels, 4> m_planes; // copies share their blocks
};

// Lays a picture over the one that is there at its start, where the brush passes. The original in
// place of a stamp takes stamps away.
class StampStroke {
public:
    // Each pixel comes from the place that lies this far from it.
    StampStroke(const StampedPicture& start, const StampedPicture& source, QPoint offset);

    // Joined to the dab before. Changes the picture and answers where.
    QRect add(const Dab& dab, StampedPicture& picture);

private:
    const StampedPicture m_start, m_source;
    const QPoint m_offset;
    MaskPixels m_coverage;
    BrushStroke m_brush;
};
