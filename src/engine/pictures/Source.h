#pragma once

#include "files/PictureFile.h"

#include <future>

// Moves the pixels of a picture: a lens, a perspective, a turn.
class Warp {
public:
    virtual ~Warp() = default;

    // Where a row of pixels comes from, for one color channel: starts at (x, y) in pixels of the
    // full picture, `step` apart, and writes `count` places, also in pixels of the full picture.
    virtual void places(
        int channel, QPointF start, double step, int count, float* x, float* y) const = 0;
    virtual bool splitsColors() const { return false; } // the channels come from different places
};

// The picture of a layer, ready to be looked at in any size. Immutable for those who look; the full
// picture may arrive later than a reduced one, and who needs it waits.
class Source {
public:
    using Ref = std::shared_ptr<const Source>;

    static Ref fromFile(PictureFile file);
    // Answers soon with the reduced picture; the full one is read on a thread of its own.
    static Result<Ref> open(const QString& path, int leastLongerSide, std::stop_token stop = {});
    ~Source();

    const PictureInfo& info() const { return m_info; }
    quint64 revision() const { return m_revision; } // equal only for the same picture
    bool isComplete() const; // the full picture has arrived
    void waitUntilComplete() const;
    Failure failure() const; // text empty: none. The full picture then is the reduced one enlarged

    // Fills the tile with working colors: display values, or scene light where info says so. Pixel
    // centers go through the transform to pixels of the full picture (top left origin), then
    // through the warp. The coverage is the picture's alpha, 0 outside; null where nobody asks.
    void sample(Tile& tile, const QTransform& toPicture, const Warp* warp, cv::Mat* coverage) const;

private:
    struct Levels; // the picture at full size, a half, a quarter…

    Source() = default;
    std::shared_ptr<const Levels> levelsFor(double scale) const;

    PictureInfo m_info;
    quint64 m_revision = 0;
    struct Arrival;
    std::shared_ptr<Arrival> m_arrival;
};
