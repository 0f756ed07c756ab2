#include "merging/Bracket.h"

#include "merging/reducedFrame.h"
#include "merging/roots.h"
#include "merging/scannedFilm.h"
#include "picturefiles/exposures.h"
#include "resources/KXSLocalization.h"

#include <opencv2/imgproc.hpp>

void prepare(PictureFile& file)
{
    if (file.pixels.channels() == 4)
        cv::cvtColor(file.pixels, file.pixels, cv::COLOR_RGBA2RGB);
    if (file.profile)
        return;
    if (file.pixels.depth() == CV_32F) // what lies beyond 1 belongs to no exposure
        file.pixels.convertTo(file.pixels, CV_16U, 65535);
    takeRoots(file.pixels);
}

Result<> checkThatTheyFit(const std::vector<Frame>& frames)
{
    const PictureFile& first = frames.front().file;
    for (const Frame& frame : frames) {
        const PictureFile& file = frame.file;
        if (file.info.size != first.info.size || file.info.orientation != first.info.orientation)
            return Failure{localized("The exposures differ in size or orientation.")};
        if (!file.profile != !first.profile)
            return Failure{localized("Camera files and developed pictures can't be merged.")};
    }
    return {};
}

// ---- exposure

static double meanValue(const cv::Mat& reduced)
{
    constexpr size_t step = 29; // some of them tell it as well
    double sum = 0;
    for (size_t i = 0; i < 3 * reduced.total(); i += step)
        sum += std::max(reduced.ptr<float>()[i], 0.f);
    return sum / double(reduced.total());
}

// Whether the files tell different exposures, and none that the pixels clearly contradict.
static bool areCredible(const std::vector<double>& stops, const std::vector<double>& means)
{
    bool differ = false;
    for (size_t i = 0; i < stops.size(); ++i)
        for (size_t j = 0; j < stops.size(); ++j)
            if (stops[i] > stops[j] + 0.1) {
                if (means[i] < 0.8 * means[j])
                    return false;
                differ = true;
            }
    return differ;
}

void reduce(Frame& frame)
{
    frame.reduced = reducedFrame(frame.file.pixels, reductionFor(frame.file.pixels));
    removeMargins(frame.reduced);
    frame.meanValue = meanValue(frame.reduced);
}

// Sorts by the mean of the pixels where the files don't tell the exposure.
static void sortByExposure(Bracket& bracket, const std::vector<double>& stops)
{
    std::vector<Frame>& frames = bracket.frames;
    std::vector<double> means;
    for (const Frame& frame : frames)
        means.push_back(frame.meanValue);
    bracket.areStopsKnown = areCredible(stops, means);
    for (Frame& frame : frames)
        frame.stops = (bracket.areStopsKnown ? stops : means)[frame.place];
    std::stable_sort(frames.begin(), frames.end(),
        [](const Frame& a, const Frame& b) { return a.stops < b.stops; });
    for (Frame& frame : frames)
        bracket.reduced.push_back(std::move(frame.reduced));
}

LightCurve curveOf(const PictureFile& file)
{
    if (file.profile)
        return LightOfProfile(*file.profile).curve;
    const float largest = float(file.largestLight);
    return LightCurve::fromFunction([=](float root) { return root * root * largest; });
}

Response responseOf(const Bracket& bracket)
{
    KnownResponse known;
    known.isExact = !bracket.leadFile().profile;
    known.reference = bracket.middle;
    const float black = known.isExact ? 0 : blackOf(bracket.reduced.front());
    for (const Frame& frame : bracket.frames) {
        known.curves.push_back(withoutBlack(curveOf(frame.file), black));
        if (bracket.areStopsKnown)
            known.stops.push_back(frame.stops - bracket.frames[bracket.middle].stops);
    }
    return responseOf(bracket.reduced, known);
}

// ---- all of it

bool isBlack(const cv::Mat& reduced)
{
    constexpr int side = 16; // pixels; over so many noise is gone
    cv::Mat calm;
    cv::resize(reduced, calm, {std::max(reduced.cols / side, 1), std::max(reduced.rows / side, 1)},
        0, 0, cv::INTER_AREA);
    return cv::countNonZero(calm.reshape(1) > 0.025) < 0.06 * 3 * calm.total();
}

// Over a black frame no other one can be laid: the middle one of the others takes its place.
static int visibleReference(int wanted, const std::vector<cv::Mat>& reduced)
{
    if (!isBlack(reduced[wanted]))
        return wanted;
    const int count = int(reduced.size()), black = int(std::ranges::count_if(reduced, isBlack));
    return std::min(black + middlePlace(count - black), count - 1);
}

static double brightestValue(const cv::Mat& reduced)
{
    double brightest = 0;
    cv::minMaxLoc(reduced.reshape(1), nullptr, &brightest);
    return brightest;
}

Bracket sortedBracket(
    std::vector<Frame> frames, const QStringList& paths, const KXHDRSettings& settings)
{
    Bracket bracket{std::move(frames)};
    bracket.reduction = reductionFor(bracket.frames.front().file.pixels);
    sortByExposure(bracket, exposuresOfFiles(paths));
    bracket.middle = bracket.reference = middlePlace(bracket.count());
    for (int i = 0; i < bracket.count(); ++i) {
        if (bracket.frames[i].place == settings.ghostRefImageIdx)
            bracket.reference = i;
        if (bracket.frames[i].place == middlePlace(bracket.count()))
            bracket.lead = i;
    }
    bracket.reference = visibleReference(bracket.reference, bracket.reduced);
    bracket.isMiddleDark = brightestValue(bracket.reduced[bracket.middle]) < 0.8;
    if (bracket.areStopsKnown)
        bracket.lightValue = lightValueOfFile(paths[bracket.frames[bracket.middle].place]);
    bracket.movements.resize(bracket.count());
    return bracket;
}

QList<double> shownStops(const Bracket& bracket)
{
    QList<double> stops(bracket.count());
    for (int i = 0; i < bracket.count(); ++i)
        stops[bracket.frames[i].place] = bracket.areStopsKnown
            ? bracket.frames[i].stops - bracket.frames[bracket.middle].stops
            : bracket.response.stops[i];
    return stops;
}
