#include "merging/measuredExposures.h"

#include "merging/Bracket.h"
#include "merging/reducedFrame.h"

#include <opencv2/imgproc.hpp>

// Some thousand places are enough to compare. A whole folder of photographs has no more pixels than
// a long bracket, as all of them are in the memory at once.
static int longerSideFor(qsizetype count)
{
    constexpr double usual = 700, longBracket = 25;
    return int(usual * std::min(1., std::sqrt(longBracket / double(count))));
}

// Most kinds of files can only be read at full size.
static cv::Mat reduced(const cv::Mat& pixels, int longerSide)
{
    return reducedFrame(pixels, std::max(std::max(pixels.cols, pixels.rows) / longerSide, 1));
}

// Different kinds of files are rounded in different ways.
static void makeEquallyLarge(std::vector<Frame>& frames)
{
    const cv::Size size = frames.front().file.pixels.size();
    for (Frame& frame : frames)
        if (frame.file.pixels.size() != size)
            cv::resize(frame.file.pixels, frame.file.pixels, size, 0, 0, cv::INTER_AREA);
}

std::vector<std::optional<double>> measuredExposures(const QStringList& paths, std::stop_token stop)
{
    std::vector<std::optional<double>> exposures(paths.size());
    std::vector<Frame> frames;
    std::vector<int> places; // of the frames among all files
    QStringList readable;
    const int longerSide = longerSideFor(paths.size());
    // One after the other: there are pictures to show meanwhile.
    for (int i = 0; i < paths.size() && !stop.stop_requested(); ++i)
        if (auto file = readPictureFile(paths[i], longerSide, stop)) {
            prepare(*file);
            file->pixels = reduced(file->pixels, longerSide);
            frames.push_back({std::move(*file), int(places.size())});
            places.push_back(i);
            readable.append(paths[i]);
        }
    if (stop.stop_requested() || frames.empty() || !checkThatTheyFit(frames))
        return exposures;

    makeEquallyLarge(frames);
    for (Frame& frame : frames)
        reduce(frame);
    Bracket bracket = sortedBracket(std::move(frames), readable, {});
    bracket.response = responseOf(bracket);
    const QList<double> stops = shownStops(bracket);
    for (int i = 0; i < stops.size(); ++i)
        exposures[places[i]] = stops[i];
    return exposures;
}
