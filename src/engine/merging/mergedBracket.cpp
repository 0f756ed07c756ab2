#include "merging/mergedBracket.h"

#include "effects/LensProfile.h"
#include "merging/Bracket.h"
#include "merging/ColorFringes.h"
#include "merging/ColorNoise.h"
#include "merging/DuskPlaces.h"
#include "merging/Ghosts.h"
#include "merging/reducedFrame.h"
#include "picturefiles/Shot.h"
#include "pictures/PictureMemory.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>

static Failure cancelled() { return {"cancelled"}; }

// ---- reading

static Result<std::vector<Frame>> readFrames(
    const QStringList& paths, bool removesColorNoise, std::stop_token stop)
{
    const int count = int(paths.size());
    std::vector<Result<PictureFile>> files(count, cancelled());
    std::vector<Frame> frames(count);
    const auto isNoisy
        = [&](const Frame& frame) { return removesColorNoise && frame.file.info.isRaw; };
    tbb::parallel_for(0, count, [&](int i) {
        files[i] = readPictureFile(paths[i], 0, stop);
        if (!files[i])
            return;
        frames[i].file = std::move(*files[i]);
        frames[i].place = i;
        if (isNoisy(frames[i]))
            return;
        prepare(frames[i].file);
        reduce(frames[i]);
    });
    for (int i = 0; i < count; ++i) {
        if (!files[i] && stop.stop_requested())
            return cancelled();
        if (!files[i])
            return Failure{QFileInfo(paths[i]).fileName() + ": " + files[i].error().text};
    }
    for (Frame& frame : frames) // one after the other, as each takes all cores
        if (isNoisy(frame)) {
            takeRootsWithoutColorNoise(frame.file.pixels, stop);
            reduce(frame);
        }
    return frames;
}

// ---- geometry

static void align(Bracket& bracket, std::stop_token stop)
{
    std::vector<cv::Mat> frames;
    for (const Frame& frame : bracket.frames)
        frames.push_back(frame.file.pixels);
    bracket.movements = movementsOnto(bracket.reference, frames, bracket.reduced, stop);
    if (stop.stop_requested())
        return;
    // One after the other: each takes all cores, and the room of the one before.
    for (int i = 0; i < bracket.count(); ++i)
        bracket.reduced[i] = movedReducedFrame(
            bracket.reduced[i], bracket.movements[i].toFrame, bracket.reduction);
}

// How much larger the lens drew red and blue than green.
static ColorScales fringesOf(const PictureFile& file)
{
    if (const auto lens = LensProfile::of(file.info); lens && lens->knowsFringes()) {
        constexpr double radius = 0.8; // where most of what counts lies
        return {lens->fringed(0, radius) / radius, lens->fringed(2, radius) / radius};
    }
    if (!file.profile)
        return {file.info.redScale, file.info.blueScale};
    return measuredColorScales(file.pixels);
}

// What moves no color by a fifth of a pixel is not worth reading each color by itself.
static QTransform scaledAboutCenter(double scale, QSize size)
{
    const QPointF center(size.width() / 2., size.height() / 2.);
    if (std::abs(scale - 1) * std::hypot(center.x(), center.y()) < 0.2)
        return {};
    return QTransform::fromTranslate(-center.x(), -center.y()) * QTransform::fromScale(scale, scale)
        * QTransform::fromTranslate(center.x(), center.y());
}

// ---- the merge

// One sharp frame is worth more than others that had to be moved, as far as noise allows: where
// they got many times its light, its grain would show.
static void preferReference(std::vector<MergeFrame>& frames, int reference)
{
    float moved = 0;
    for (const MergeFrame& frame : frames)
        if (frame.toFrame[1] != frames[reference].toFrame[1])
            moved += float(std::exp2(frame.stops - frames[reference].stops));
    frames[reference].advantage = 1.5f * std::min(moved, 6.f);
}

static std::vector<MergeFrame> mergeFrames(const Bracket& bracket, const ColorScales& fringes)
{
    const PictureFile& lead = bracket.leadFile();
    const QTransform red = scaledAboutCenter(fringes.red, lead.info.size);
    const QTransform blue = scaledAboutCenter(fringes.blue, lead.info.size);
    std::vector<MergeFrame> frames(bracket.count());
    for (int i = 0; i < bracket.count(); ++i) {
        const PictureFile& file = bracket.frames[i].file;
        const QTransform& toFrame = bracket.movements[i].toFrame;
        MergeFrame& frame = frames[i];
        frame.pixels = file.pixels;
        frame.toFrame = {toFrame * red, toFrame, toFrame * blue};
        frame.curve = &bracket.response.curves[i];
        frame.stops = bracket.response.stops[i];
        frame.isDarkest = i == 0;
        // The others speak where the darkest one can't be trusted.
        frame.leastWeight
            = (frame.isDarkest ? 1e-4f : 1e-7f) * float(std::exp2(bracket.response.stops.front()));
        const Color wanted = lead.whiteBalance, own = file.whiteBalance;
        frame.gain = {wanted.r / own.r, wanted.g / own.g, wanted.b / own.b};
        if (!file.profile)
            frame.clippedFrom = eachChannel(file.clippedLight,
                [&](float light) { return std::sqrt(light / float(file.largestLight)); });
    }
    preferReference(frames, bracket.reference);
    return frames;
}

static bool isLost(const Movement& movement) { return movement.likeness < 0.5; }

// How soon a difference to the reference counts, for each frame; negative: never.
static std::vector<int> ghostAmounts(const Bracket& bracket, const KXHDRSettings& settings)
{
    std::vector<int> amounts;
    for (const Movement& movement : bracket.movements)
        amounts.push_back(isLost(movement) ? 2
                : settings.ghostReduction  ? settings.ghostAmount
                                           : -1);
    return amounts;
}

// A lost frame or, if more of the lost ones lie over that than over the reference, the reference.
static int strangerIn(const Bracket& bracket, int lost, std::stop_token stop)
{
    int place = 0;
    std::vector<cv::Mat> frames, reduced; // of the lost ones, which nobody has moved
    for (int i = 0; i < bracket.count(); ++i) {
        if (!isLost(bracket.movements[i]))
            continue;
        if (i == lost)
            place = int(frames.size());
        frames.push_back(bracket.frames[i].file.pixels);
        reduced.push_back(bracket.reduced[i]);
    }
    const auto overLost
        = std::ranges::count_if(movementsOnto(place, frames, reduced, stop), std::not_fn(isLost));
    return overLost > bracket.count() - int(frames.size()) ? bracket.reference : lost;
}

// A frame that lies nowhere over the reference and contradicts much of it is no exposure of the
// same scene. In one that is black there is nothing but noise to contradict.
static Result<> checkThatTheyBelong(
    const Bracket& bracket, const Trust& trust, const QStringList& paths, std::stop_token stop)
{
    for (int i = 0; i < bracket.count(); ++i) {
        if (!isLost(bracket.movements[i]) || trust.ofFrames[i].empty()
            || cv::mean(trust.ofFrames[i])[0] >= 0.75 || isBlack(bracket.reduced[i]))
            continue;
        const Frame& stranger = bracket.frames[strangerIn(bracket, i, stop)];
        return Failure{localized("%1 doesn't show the same scene as the others.")
                           .arg(QFileInfo(paths[stranger.place]).fileName())};
    }
    return {};
}

// Stops by which the scene looks brighter in its brightest exposure than its light is.
static double brightestExposure(const Bracket& bracket)
{
    constexpr float middle = 0.45f; // a value that no contrast changes
    const float light = bracket.response.curves.back()(middle);
    return bracket.response.stops.back()
        + std::log2(curveOf(bracket.frames.back().file)(middle) / light);
}

static MergedBracket bracketOf(
    cv::Mat light, const Bracket& bracket, const KXHDRSettings& settings, QList<double> stops)
{
    const PictureFile& lead = bracket.leadFile();
    PictureFile picture;
    picture.pixels = std::move(light);
    picture.info = lead.info;
    picture.info.bitsPerChannel = 32;
    picture.info.isSceneLight = picture.info.isMerged = picture.info.isToneMapped = true;
    picture.info.brightestExposure = brightestExposure(bracket);
    picture.info.isMiddleDark = bracket.isMiddleDark;
    picture.info.lightValue = bracket.lightValue;
    picture.info.burntOutLight = bracket.frames.front().file.info.burntOutLight
        / float(std::exp2(bracket.response.stops.front())); // the darkest frame knows most
    if (lead.profile)
        picture.info.workingFromCamera = LightOfProfile(*lead.profile).toWorking;
    picture.info.isWithoutFringes = settings.chromaticAbberationReduction;
    return {std::move(picture), std::move(stops)};
}

static Result<MergedBracket> merged(const QStringList& paths, const KXHDRSettings& settings,
    const std::function<void(MergePhase)>& report, std::stop_token stop)
{
    report(MergePhase::Reading);
    if (const auto fits = checkMemoryForFiles(paths); !fits)
        return fits.error();
    auto frames = readFrames(paths, settings.colorDenoise, stop);
    if (!frames)
        return frames.error();
    if (const auto fits = checkThatTheyFit(*frames); !fits)
        return fits.error();

    report(MergePhase::Comparing);
    Bracket bracket = sortedBracket(std::move(*frames), paths, settings);
    if (settings.alignment)
        align(bracket, stop);
    if (stop.stop_requested())
        return cancelled();
    bracket.response = responseOf(bracket);

    report(MergePhase::FindingGhosts);
    const std::vector<MergeFrame> merge = mergeFrames(bracket,
        settings.chromaticAbberationReduction ? fringesOf(bracket.referenceFile()) : ColorScales());
    const Trust trust = trustIn(bracket.reduced, merge, bracket.reference,
        ghostAmounts(bracket, settings), bracket.reduction);
    const Result<> belongs = checkThatTheyBelong(bracket, trust, paths, stop);
    if (stop.stop_requested())
        return cancelled();
    if (!belongs)
        return belongs.error();

    report(MergePhase::Merging);
    bracket.reduced.clear();
    PictureMemory::giveBack(); // the light needs the room that maps took
    cv::Mat light = mergedLight(merge, bracket.reference, trust, stop);
    calmDusk(light, merge[bracket.reference], trust, stop);
    if (light.empty() || stop.stop_requested())
        return cancelled();
    return bracketOf(std::move(light), bracket, settings, shownStops(bracket));
}

Result<MergedBracket> mergedBracket(const QStringList& paths, const KXHDRSettings& settings,
    const std::function<void(MergePhase)>& report, std::stop_token stop)
{
    auto bracket = merged(paths, settings, report, stop);
    PictureMemory::giveBack(); // nobody needs as much as the frames took
    return bracket;
}
