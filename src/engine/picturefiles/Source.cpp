#include "picturefiles/Source.h"

#include "picturefiles/StoredPicture.h"
#include "pictures/PictureMemory.h"
#include "pictures/PixelLevels.h"
#include "resources/KXSLocalization.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <atomic>
#include <condition_variable>
#include <mutex>

// The pixels that came with one reading of the file.
struct Source::Pixels {
    explicit Pixels(PictureFile file)
        : levels(std::move(file.pixels), file.info.size)
        , profile(std::move(file.profile))
        , fromCamera(file.info.workingFromCamera)
        , largestLight(float(file.largestLight))
    {
    }

    void toWorking(Tile& tile) const;

    const PixelLevels levels;
    const ColorProfile::Ref profile;
    const Matrix fromCamera;
    const float largestLight;
    const quint64 revision = s_lastRevision++;
    mutable std::mutex lock;
    mutable Tile reduced; // the last one, guarded by the lock

    static inline std::atomic<quint64> s_lastRevision = 1;
};

struct Source::Arrival {
    std::mutex lock;
    std::condition_variable_any change;
    std::shared_ptr<const Pixels> pixels; // the best so far
    bool hasEnded = false;
    Result<> end; // why only the reduced one came
    std::stop_source stop;
};

static VECTORIZED void applyCamera(Tile& tile, Matrix toWorking, float largestLight)
{
    forEachPixel(tile, [=](Color c) { return toWorking * (c * largestLight); });
}

void Source::Pixels::toWorking(Tile& tile) const
{
    if (profile)
        profile->toWorking(tile);
    else
        applyCamera(tile, fromCamera, largestLight);
}

Source::Source(PictureFile file)
    : m_info(file.info)
    , m_arrival(std::make_shared<Arrival>())
{
    m_arrival->pixels = std::make_shared<Pixels>(std::move(file));
}

Source::~Source() { m_arrival->stop.request_stop(); }

Source::Ref Source::fromFile(PictureFile file)
{
    const std::shared_ptr<Source> source(new Source(std::move(file)));
    source->m_arrival->hasEnded = true;
    return source;
}

static Failure notInFull(const Failure& reason)
{
    return {localized("Only a small version of the photograph could be read: %1").arg(reason.text)};
}

// Holds the arrival only, so that a source may end while its file is still being read.
static void readFully(
    const QString& path, const Source::Refinement& refine, auto arrival, auto makePixels)
{
    decltype(arrival->pixels) pixels;
    Result<> end;
    try {
        Result<PictureFile> file = readPictureFile(path, 0, arrival->stop.get_token());
        if (file && refine)
            refine(*file, arrival->stop.get_token());
        if (file)
            pixels = makePixels(std::move(*file));
        else
            end = notInFull(file.error());
    } catch (const std::exception& error) { // the memory doesn't hold it
        end = notInFull(failureFrom(error));
    }
    const std::lock_guard guard(arrival->lock);
    arrival->end = end;
    if (pixels)
        arrival->pixels = std::move(pixels);
    arrival->hasEnded = true;
    arrival->change.notify_all();
}

static std::stop_source& endOfProgram()
{
    static std::stop_source end;
    return end;
}

// Threads of their own: whoever waits for a picture may keep all others busy.
static QThreadPool& readers()
{
    static auto* threads = [] {
        endOfProgram();
        qAddPostRoutine([] {
            endOfProgram().request_stop();
            readers().waitForDone();
        });
        return new QThreadPool;
    }();
    return *threads;
}

Result<Source::Ref> Source::open(const QString& path, int leastLongerSide, std::stop_token stop,
    bool isToneMapped, Refinement refine)
{
    Result<PictureFile> file = readPictureFile(path, leastLongerSide, stop);
    if (!file)
        return Failure{file.error()};
    file->info.isToneMapped = isToneMapped;
    const bool isReduced = file->pixels.cols < file->info.size.width();
    if (!isReduced) {
        if (refine)
            refine(*file, stop);
        return fromFile(std::move(*file));
    }

    const std::shared_ptr<Source> source(new Source(std::move(*file)));
    readers().start([path, refine, arrival = source->m_arrival] {
        const std::stop_callback atTheEnd(
            endOfProgram().get_token(), [&] { arrival->stop.request_stop(); });
        readFully(path, refine, arrival,
            [](PictureFile full) { return std::make_shared<const Pixels>(std::move(full)); });
    });
    return Ref(source);
}

quint64 Source::revision() const
{
    const std::lock_guard guard(m_arrival->lock);
    return m_arrival->pixels->revision;
}

bool Source::isComplete() const
{
    const std::lock_guard guard(m_arrival->lock);
    return m_arrival->hasEnded && m_arrival->end;
}

Result<> Source::waitUntilComplete(std::stop_token stop) const
{
    std::unique_lock guard(m_arrival->lock);
    const auto hasEnded = [this] { return m_arrival->hasEnded; };
    return m_arrival->change.wait(guard, stop, hasEnded) ? m_arrival->end : cancelledFailure();
}

bool Source::isOpaque() const
{
    const std::lock_guard guard(m_arrival->lock);
    return !m_arrival->pixels->levels.hasAlpha();
}

std::shared_ptr<const Source::Pixels> Source::pixelsFor(double step) const
{
    std::unique_lock guard(m_arrival->lock);
    // A slightly soft picture now is better than a sharp one later.
    const auto isFineEnough = [&] {
        return m_arrival->hasEnded || m_arrival->pixels->levels.finestStep() <= step * 1.25;
    };
    m_arrival->change.wait(guard, isFineEnough);
    return m_arrival->pixels;
}

static double stepOf(const QTransform& transform)
{
    return std::sqrt(std::abs(transform.determinant()));
}

void Source::sample(Tile& tile, const QTransform& toPicture, const Warp* warp) const
{
    const auto pixels = pixelsFor(stepOf(toPicture));
    const auto kernel
        = m_info.isSceneLight || m_info.showsScene ? PixelLevels::Soft : PixelLevels::Sharp;
    if (warp || toPicture.type() > QTransform::TxScale || toPicture.m11() < 0
        || toPicture.m22() < 0)
        pixels->levels.sampleWarped(tile, toPicture, warp, kernel);
    else
        pixels->levels.sampleStraight(tile, toPicture, kernel);
    pixels->toWorking(tile);
}

Tile Source::reduced(QSize size) const
{
    std::unique_lock arrival(m_arrival->lock);
    const auto pixels = m_arrival->pixels;
    arrival.unlock();

    const std::lock_guard guard(pixels->lock);
    if (pixels->reduced.rect().size() != size) {
        pixels->reduced = pixels->levels.reduced(size);
        pixels->toWorking(pixels->reduced);
    }
    return pixels->reduced.clone();
}

cv::Mat Source::coverage(const Tile& tile, const QTransform& toPicture, const Warp* warp) const
{
    return pixelsFor(stepOf(toPicture))->levels.coverage(tile, toPicture, warp);
}
