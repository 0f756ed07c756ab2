#pragma once

#include "picturefiles/PictureFile.h"
#include "pictures/Warp.h"

#include <memory>
#include <vector>

// The picture of a layer, ready to be looked at in any size. The full picture may arrive later than
// a reduced one; who needs it waits.
class Source {
public:
    using Ref = std::shared_ptr<const Source>;

    static Ref fromFile(PictureFile file);
    // Answers as soon as the reduced picture is there, and goes on reading. A tone-mapped one is to
    // be fitted to the range of a display. The full one may be refined before anybody sees it.
    using Refinement = std::function<void(PictureFile& file, std::stop_token stop)>;
    static Result<Ref> open(const QString& path, int leastLongerSide = 0, std::stop_token stop = {},
        bool isToneMapped = false, Refinement refine = {});
    ~Source();

    const PictureInfo& info() const { return m_info; }
    quint64 revision() const; // equal only for the same pixels
    bool isComplete() const; // the full picture is there
    // Tells why the full picture could not be read: the reduced one then stands for it.
    Result<> waitUntilComplete(std::stop_token stop = {}) const;

    // Fills the tile with working colors: display values, or scene light where the info says so.
    // Pixel centers of the tile go through the transform to pixels of the full picture (top left
    // origin), then through the warp. Outside the picture its edge repeats.
    void sample(Tile& tile, const QTransform& toPicture, const Warp* warp = nullptr) const;

    // All of it, in the same colors, for thumbnails. Never waits and takes little from renders that
    // run meanwhile; the last one is kept.
    Tile reduced(QSize size) const;

    // CV_32FC1: how much of each pixel the picture covers, 0 outside and where it is transparent.
    cv::Mat coverage(
        const Tile& tile, const QTransform& toPicture, const Warp* warp = nullptr) const;
    bool isOpaque() const;

private:
    struct Pixels;
    struct Arrival;

    explicit Source(PictureFile file);
    std::shared_ptr<const Pixels> pixelsFor(double step) const;

    PictureInfo m_info;
    std::shared_ptr<Arrival> m_arrival;
};
