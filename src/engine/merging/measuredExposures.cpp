#include "merging/measuredExposures.h"

#include "merging/Bracket.h"
#include "merging/reducedFrame.h"

#include <opencv2/imgproc.hpp>

static constexpr int kLongerSide = 700; // pixels; some thousand places are enough to compare

// Most kinds of files can only be read at full size.
static cv::Mat reduced(const cv::Mat& pixels)
{
    return reducedFrame(pixels, std::max(std::max(pixels.cols, pixels.rows) / kLongerSide, 1));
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
    // One after the other: there are pictures to show meanwhile.
    for (int i = 0; i < paths.size() && !stop.stop_requested(); ++i)
        if (auto file = readPictureFile(paths[i], kLongerSide, stop)) {
            prepare(*file);
            file->pixels = reduced(file->pixels);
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
