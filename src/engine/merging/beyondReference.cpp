#include "merging/beyondReference.h"

#include "light/forRows.h"
#include "merging/ToldLight.h"

#include <opencv2/imgproc.hpp>

// What is known stays, as far as it is, and the rest comes from around it. The weight of all that
// is known is the fourth channel.
static void complete(cv::Vec4f* known, const cv::Vec4f* around, int count)
{
    for (int x = 0; x < count; ++x) {
        const float weight = known[x][3], share = std::min(4 * weight, 1.f);
        known[x]
            = weight > 1e-5f ? known[x] * (share / weight) + around[x] * (1 - share) : around[x];
    }
}

// Spreads known values over the whole picture, from ever smaller ones.
static void spread(cv::Mat& known)
{
    cv::Mat half;
    if (std::min(known.cols, known.rows) > 2) {
        cv::pyrDown(known, half);
        spread(half);
    } else
        half = cv::Mat::zeros((known.rows + 1) / 2, (known.cols + 1) / 2, CV_32FC4);
    forRows(half.rows, [&](int begin, int end) {
        const int first = std::max(begin - 1, 0), last = std::min(end + 1, half.rows);
        cv::Mat around;
        cv::pyrUp(half.rowRange(first, last), around,
            {known.cols, std::min(2 * last, known.rows) - 2 * first});
        for (int y = 2 * begin; y < std::min(2 * end, known.rows); ++y)
            complete(known.ptr<cv::Vec4f>(y), around.ptr<cv::Vec4f>(y - 2 * first), known.cols);
    });
}

// The light of all frames at one place of the reduced picture.
static Color mergedAt(int place, const std::vector<cv::Mat>& reduced,
    const std::vector<MergeFrame>& frames, const std::vector<cv::Mat>& trust)
{
    ToldLight told;
    for (size_t i = 0; i < frames.size(); ++i) {
        const float* values = reduced[i].ptr<float>() + 3 * place;
        if (values[0] >= 0)
            told.add(toldBy(frames[i], values, float(std::exp2(frames[i].stops)),
                trustAt(place, trust[i]), frames[i].leastWeight));
    }
    return told.mean();
}

cv::Mat beyondReference(const std::vector<cv::Mat>& reduced, const std::vector<MergeFrame>& frames,
    int reference, const std::vector<cv::Mat>& trust)
{
    const MergeFrame& own = frames[reference];
    const cv::Size size = reduced[reference].size();
    cv::Mat known(size, CV_32FC4), missing(size, CV_32FC1);
    forPlaces(size, [&](int place) {
        cv::Vec4f& stopsAndWeight = known.ptr<cv::Vec4f>()[place] = {};
        missing.ptr<float>()[place] = 0;
        const float* value = reduced[reference].ptr<float>() + 3 * place;
        const float clipped = smoothstep(232 / 255.f, 250 / 255.f, fullnessOf(own, value));
        if (clipped <= 0)
            return;
        float helped = 0;
        for (int i = 0; i < reference; ++i) // darker ones
            if (reduced[i].ptr<float>()[3 * place] >= 0)
                helped = std::max(helped, trustAt(place, trust[i]));
        missing.ptr<float>()[place] = clipped * (1 - helped);
        if (helped < 0.99f)
            return;
        const Color light = mergedAt(place, reduced, frames, trust);
        const auto stops = [&](float merged, float ofReference) {
            return fastLog2((merged + 1e-4f) / ((*own.curve)(ofReference) + 1e-4f)) * clipped;
        };
        stopsAndWeight = {
            stops(light.r, value[0]), stops(light.g, value[1]), stops(light.b, value[2]), clipped};
    });
    if (cv::countNonZero(missing) == 0)
        return {};
    spread(known);
    forPlaces(
        size, [&](int place) { known.ptr<cv::Vec4f>()[place][3] = missing.ptr<float>()[place]; });
    return known;
}
