#pragma once

#include "merging/KXHDRSettings.h"
#include "merging/Movement.h"
#include "merging/Response.h"
#include "picturefiles/PictureFile.h"

struct Frame {
    PictureFile file;
    int place = 0; // in the list of files
    cv::Mat reduced{}; // until the bracket has it
    double meanValue = 0;
    double stops = 0;
};

// Frames from dark to bright, and what was found out about them.
struct Bracket {
    std::vector<Frame> frames;
    bool areStopsKnown = false;
    int middle = 0;
    bool isMiddleDark = false; // as in PictureInfo
    int reference = 0; // over which all others are laid; no black one
    int lead = 0; // the middle one in the list of files; its data and colors stand for all
    int reduction = 1;
    std::vector<cv::Mat> reduced{};
    std::vector<Movement> movements{};
    Response response{};
    std::optional<float> lightValue{}; // of the middle exposure

    int count() const { return int(frames.size()); }
    const PictureFile& referenceFile() const { return frames[reference].file; }
    const PictureFile& leadFile() const { return frames[lead].file; }
};

void prepare(PictureFile& file); // three colors, those of a camera file as roots of light
void reduce(Frame& frame); // a prepared one: makes what it is sorted and compared by
Result<> checkThatTheyFit(const std::vector<Frame>& frames);

// Of prepared frames in the order of their files.
Bracket sortedBracket(
    std::vector<Frame> frames, const QStringList& paths, const KXHDRSettings& settings);

bool isBlack(const cv::Mat& reduced); // whether a frame shows single lamps at most

LightCurve curveOf(const PictureFile& file); // as the file tells it
Response responseOf(const Bracket& bracket);

// Against the middle frame, in the order of the files: as these tell them, if they do.
QList<double> shownStops(const Bracket& bracket);
