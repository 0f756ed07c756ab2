#pragma once

#include "light/Tile.h"

#include <QSize>

#include <tbb/collaborative_call_once.h>

#include <array>
#include <atomic>

class Warp;

// The pixels of a picture at full size, a half, a quarter and so on, made when they are first
// needed. For any thread.
class PixelLevels {
public:
    // Sharp kernels ring; light beyond white needs a soft one, else lamps get black rims.
    enum Kernel { Soft, Sharp };

    // The pixels may be a reduced form of a picture of this size.
    PixelLevels(cv::Mat pixels, QSize fullSize);

    bool hasAlpha() const { return m_levels.front().channels() == 4; }
    double finestStep() const; // pixels of the full picture for one that is here

    void sampleStraight(Tile& tile, const QTransform& toPicture, Kernel kernel) const;
    void sampleWarped(
        Tile& tile, const QTransform& toPicture, const Warp* warp, Kernel kernel) const;
    cv::Mat coverage(const Tile& tile, const QTransform& toPicture, const Warp* warp) const;
    // All of the picture, out of few pixels and the levels that are there: for thumbnails.
    Tile reduced(QSize size) const;

private:
    void sampleLevel(const cv::Mat& pixels, Tile& tile, const QTransform& toPicture,
        const Warp* warp, Kernel kernel) const;
    const cv::Mat& level(int index) const;
    int levelFor(double step) const; // the smallest that is fine enough

    const QSize m_fullSize;
    mutable std::array<cv::Mat, 32> m_levels;
    mutable std::array<tbb::collaborative_once_flag, 32> m_isMade;
    mutable std::atomic<int> m_count = 1; // of the levels that are there
};
