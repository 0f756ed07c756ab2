/*
 * Decides which lines a filling has broken and places them precisely in the large picture.
 * smallLines finds the lines in the small picture before filling and compares them with what is
 * there afterwards. cutLines then scales them up, refines and aligns their ends, and drops doubles
 * and unclear ones. Lines that survived the filling are handed on as well, but only in the company
 * of one that is both cut and clear.
 */
#include "retouch/cutLines.h"

#include "retouch/LineCourse.h"

using Shade = HoledPicture::Shade;

// ---- which lines were cut

// How much a filled hole differs from the line at its worst place, in contrasts of the line.
static float damageTo(const CrossingLine& line, const cv::Mat& filled)
{
    // An empty hole makes the filled pixels readable, which is what is to be judged here.
    const cv::Mat noHole = cv::Mat::zeros(filled.size(), CV_8UC1);
    const HoledPicture picture{filled, noHole};
    const LineCourse course(line, 1);
    const int begin = course.outside, end = course.length() - course.outside;
    static constexpr int reach = LineProfile::reach, near = 2;
    float worst = 0;
    for (int along = begin; along < end; ++along) {
        const float share = float(along - begin) / float(end - begin);
        float least = 1e9;
        // The best of three sideways positions counts, so that a line displaced by half a pixel is
        // not taken for a broken one.
        for (const float shift : {-0.5f, 0.f, 0.5f}) {
            float difference = 0;
            for (int i = -near; i <= near; ++i) {
                Shade shade;
                picture.readShade(course.at(float(along), float(i) + shift), shade);
                // The expected shade moves from one end's profile to the other's. The index of the
                // second is mirrored, because its left and right are seen from the opposite side.
                const Shade expected = line.from.profile.shades[reach + i] * (1 - share)
                    + line.to.profile.shades[reach - i] * share;
                difference += float(cv::norm(shade - expected)) / (2 * near + 1);
            }
            least = std::min(least, difference);
        }
        // One bad place is enough, as a short gap would vanish in a mean.
        worst = std::max(worst, least);
    }
    // A result of 1 means that the filling is off by the whole contrast of the line.
    return worst / line.contrast();
}

// Some lines are so clear that a small kink shows.
static bool isVeryClear(const CrossingLine& line)
{
    return line.cost < 0.2f && line.clearness() > 12;
}

static std::vector<CrossingLine> smallLines(const FilledHole& small)
{
    std::vector<CrossingLine> lines;
    for (CrossingLine& line : crossingLines({small.before, small.hole})) {
        if (line.contrast() < 0.05f)
            continue;
        const float damage = damageTo(line, small.after);
        const bool isStrong = line.contrast() > 0.1f && line.clearness() > 3;
        // A strong line has to lose more than three quarters of its contrast somewhere, while for
        // a very clear one 0.3 is enough.
        line.isCut = (damage > 0.75f && isStrong) || (damage > 0.3f && isVeryClear(line));
        // Lines arrive with the best fit first, so of two that cross the earlier one stays if
        // either is faint. If both are above 0.1, all lines are given up.
        const auto crossed = std::ranges::find_if(
            lines, [&](const CrossingLine& other) { return line.meets(other); });
        if (crossed == lines.end())
            lines.push_back(line);
        else if (std::min(line.contrast(), crossed->contrast()) > 0.1f)
            return {}; // it is unknown which of the two lies in front
    }
    if (std::ranges::none_of(lines, &CrossingLine::isCut))
        return {};
    return lines;
}

// ---- in full size

static std::vector<Shade> shadesAcross(
    const HoledPicture& picture, const LineEnd& end, float size, int reach)
{
    // A mean along the line for each position across it, so that texture evens out. The 14 samples
    // lie half a small pixel apart: with size 4 they are 0, 2, up to 26 large pixels away from the
    // hole.
    std::vector<Shade> shades(2 * reach + 1);
    for (int i = -reach; i <= reach; ++i) {
        Shade sum, shade;
        int count = 0;
        for (int k = 0; k < LineEnd::run * 2; ++k)
            if (picture.readShade(end.placeOutside(float(k) * size / 2, float(i)), shade)) {
                sum += shade;
                ++count;
            }
        shades[i + reach] = sum / float(std::max(count, 1));
    }
    return shades;
}

// How far the second lies to the right of the first, to parts of a pixel.
static float shiftBetween(
    const std::vector<Shade>& first, const std::vector<Shade>& second, int most)
{
    const int count = int(first.size());
    const auto differenceAt = [&](int shift) {
        const int begin = std::max(0, -shift), end = std::min(count, count - shift);
        float sum = 0;
        for (int i = begin; i < end; ++i)
            sum += float(cv::norm(first[i] - second[i + shift]));
        // Dividing by the overlap makes shifts comparable, as a larger one compares fewer shades.
        // The overlap must not be empty, even one step beyond most.
        return sum / float(end - begin);
    };
    int best = 0;
    for (int shift = -most; shift <= most; ++shift)
        if (differenceAt(shift) < differenceAt(best))
            best = shift;
    const float before = differenceAt(best - 1), after = differenceAt(best + 1);
    const float bow = before + after - 2 * differenceAt(best);
    // The lowest point of a parabola through three differences: 3, 1 and 2 give a bow of 3 and add
    // 1 / 6. The clamp matters when the best shift is the last one tried and the next would be
    // lower still.
    return float(best) + (bow > 0 ? std::clamp((before - after) / (2 * bow), -0.5f, 0.5f) : 0);
}

// Puts both ends on the same edge of the line, the steepest one.
static void align(const HoledPicture& picture, CrossingLine& line, float size)
{
    const int reach = cvRound(size * LineProfile::reach), most = cvRound(size * 1.5f);
    const auto from = shadesAcross(picture, line.from, size, reach);
    auto to = shadesAcross(picture, line.to, size, reach);
    // Seen from the other end, left and right are exchanged; now both run the same way.
    std::ranges::reverse(to);

    const int wide = std::max(1, cvRound(size / 4));
    const auto steepnessAt
        = [&](int i) { return cv::norm(from[reach + i + wide] - from[reach + i - wide]); };
    // Starting in the middle keeps the place if no other is steeper.
    int steepest = 0;
    for (int i = -most; i <= most; ++i)
        if (steepnessAt(i) > steepnessAt(steepest))
            steepest = i;
    line.from.place += rightOf(line.from.direction) * float(steepest);
    // The right of this end is the left of the line, hence the minus. With the steepest edge at 2
    // and a shift of 1.5, the first end moves 2 to its right and this one 3.5 to its left.
    line.to.place
        -= rightOf(line.to.direction) * (float(steepest) + shiftBetween(from, to, 2 * most));
}

// The small line in the pixels of the large picture.
static CrossingLine inFullSize(CrossingLine line, const HoledPicture& picture, float size)
{
    static const cv::Point2f middle(0.5f, 0.5f); // of a pixel
    for (LineEnd* end : {&line.from, &line.to}) {
        // Whole numbers are centers of pixels: at size 4, place 10 becomes 41.5, the middle of 40
        // to 43.
        end->place = (end->place + middle) * size - middle;
        end->bend /= size;
        end->refine(picture, size);
    }
    // Comes after refine, since it samples and moves across the refined directions.
    align(picture, line, size);
    return line;
}

// Whether two lines are apart at one end and one at the other, so that one of them is wrong.
static bool runInto(const CrossingLine& a, const CrossingLine& b, float size)
{
    const bool isReversed = a.from.direction.dot(b.from.direction) < 0;
    const auto apart = [](const LineEnd& end, const LineEnd& other) {
        return float(std::abs((other.place - end.place).dot(rightOf(end.direction))));
    };
    const float first = apart(a.from, isReversed ? b.to : b.from);
    const float last = apart(a.to, isReversed ? b.from : b.to);
    // Size is one small pixel. At size 4, sideways gaps of 3 and 10 mean the same line, while 5
    // and 6 may be the two edges of a stem and both stay.
    return std::min(first, last) < size && std::max(first, last) < 4 * size;
}

// The crest of a forest is no line when one looks closely.
static bool isClear(const CrossingLine& line)
{
    return line.from.clearness + line.to.clearness > 10;
}

std::vector<CrossingLine> cutLines(const FilledHole& small, const HoledPicture& large)
{
    const float size = float(large.hole.cols) / float(small.hole.cols);
    std::vector<CrossingLine> lines;
    for (const CrossingLine& found : smallLines(small)) {
        const CrossingLine line = inFullSize(found, large, size);
        const auto isSame = [&](const CrossingLine& other) { return runInto(line, other, size); };
        // Ends with a clearness of 3 and 8 pass in any case. With 3 and 4 the sum is too low for
        // isClear, so only a cut line passes.
        if (line.clearness() > 2 && (line.isCut || isClear(line))
            && std::ranges::none_of(lines, isSame))
            lines.push_back(line);
    }
    const auto isClearCut = [](const CrossingLine& line) { return line.isCut && isClear(line); };
    if (std::ranges::none_of(lines, isClearCut))
        lines.clear();
    return lines;
}
