#include "merging/Claim.h"

#include "light/Distribution.h"
#include "merging/filteredInRows.h"
#include "merging/toneTable.h"

#include <opencv2/imgproc.hpp>

Claim Claim::widened() const
{
    const cv::Mat around = cv::getStructuringElement(cv::MORPH_ELLIPSE, {5, 5});
    return {filteredInRows(
                least, [&](const cv::Mat& from, cv::Mat& to) { cv::erode(from, to, around); }),
        filteredInRows(
            most, [&](const cv::Mat& from, cv::Mat& to) { cv::dilate(from, to, around); })};
}

// Below this light nobody can tell noise and glare from it. The black of scanned film, which its
// curve takes away, is not the same in all colors.
static float blackOf(const LightCurve& curve) { return curve(0.02f) > 1e-5f ? 0.001f : 0.003f; }

Claims::Claims(const CalmFrame& calm, const MergeFrame& frame)
    : m_calm(calm)
    , m_stops(LightCurve::fromFunction([&, black = blackOf(*frame.curve)](float value) {
        return std::log2(std::max((*frame.curve)(value), black)) - float(frame.stops);
    }))
    , m_gains{std::log2(frame.gain.r), std::log2(frame.gain.g), std::log2(frame.gain.b)}
{
    const Color full = frame.clippedFrom * (236 / 255.f);
    m_clipped = {full.r, full.g, full.b};
}

static int numberOf(float stops)
{
    constexpr int largest = Claim::unknown - 1;
    return int(clamped(stops * Claim::oneStop, -largest, largest));
}

// A value may be wrong by as much as the noise, which tells a lot in the dark only.
Claims::OfPixel Claims::at(int place) const
{
    const float* value = m_calm.values.ptr<float>() + 3 * place;
    const float noise = m_calm.noise.ptr<float>()[place];
    const bool isClipped
        = value[0] > m_clipped[0] || value[1] > m_clipped[1] || value[2] > m_clipped[2];
    OfPixel claim;
    for (int i = 0; i < 3; ++i) {
        const float difference = readTone(m_differences, value[i]);
        // Cameras change the other colors where one is clipped.
        const bool isAnything
            = isClipped ? value[i] <= m_clipped[i] : m_stops(value[i]) <= m_stops.light[0];
        const float least = m_stops(std::min(value[i], m_clipped[i]) - noise) + m_gains[i];
        const float most = m_stops(value[i] + noise) + m_gains[i];
        claim.least[i] = isAnything ? -Claim::unknown : numberOf(least - std::max(difference, 0.f));
        claim.most[i] = isClipped || value[i] < 0 ? Claim::unknown
                                                  : numberOf(most - std::min(difference, 0.f));
    }
    return claim;
}

// What most of them differ by at least, in one direction. In a frame that is nearly all clipped,
// half of a tone may be something that moved.
static float usualDifference(const std::vector<float>& found)
{
    const Distribution differences(found);
    return clamped(clamped(0, differences.quantile(0.3), differences.quantile(0.7)), -3, 3);
}

void Claims::allowForTones(const Claim& known)
{
    constexpr int nearby = 3, step = 61;
    std::array<std::vector<float>, bins> found;
    for (int i = 0; i < 3 * int(m_calm.noise.total()); i += step) {
        const short knownLeast = known.least.ptr<short>()[i],
                    knownMost = known.most.ptr<short>()[i];
        if (knownLeast == -Claim::unknown || knownMost == Claim::unknown)
            continue;
        const OfPixel claim = at(i / 3);
        const int least = claim.least[i % 3], most = claim.most[i % 3];
        if (least == -Claim::unknown || most == Claim::unknown)
            continue;
        found[partOfTone(m_differences, m_calm.values.ptr<float>()[i])].push_back(
            (least + most - knownLeast - knownMost) / (2.f * Claim::oneStop));
    }

    std::array<std::optional<float>, bins> differences;
    tbb::parallel_for(0, bins, [&](int bin) {
        std::vector<float> around;
        for (int i = std::max(bin - nearby, 0); i <= std::min(bin + nearby, bins - 1); ++i)
            around.insert(around.end(), found[i].begin(), found[i].end());
        if (around.size() > 50)
            differences[bin] = usualDifference(around);
    });
    // Tones that few places have differ like the next darker ones, or else the next brighter ones.
    const auto first = std::ranges::find_if(
        differences, [](const std::optional<float>& some) { return some.has_value(); });
    float last = first == differences.end() ? 0 : **first;
    for (int bin = 0; bin < bins; ++bin)
        m_differences[bin] = last = differences[bin].value_or(last);
}

Claim Claims::all() const
{
    const cv::Size size = m_calm.values.size();
    Claim claim{cv::Mat(size, CV_16SC3), cv::Mat(size, CV_16SC3)};
    forPlaces(size, [&](int place) {
        const OfPixel own = at(place);
        std::ranges::copy(own.least, claim.least.ptr<short>() + 3 * place);
        std::ranges::copy(own.most, claim.most.ptr<short>() + 3 * place);
    });
    return claim;
}

cv::Mat Claims::contradiction(const Claim& known) const
{
    cv::Mat stops(known.least.size(), CV_32FC1);
    forPlaces(stops.size(), [&](int place) {
        const OfPixel own = at(place);
        const short *least = known.least.ptr<short>() + 3 * place,
                    *most = known.most.ptr<short>() + 3 * place;
        int gap = 0;
        for (int i = 0; i < 3; ++i)
            gap = std::max({gap, least[i] - own.most[i], own.least[i] - most[i]});
        stops.ptr<float>()[place] = float(gap) / Claim::oneStop;
    });
    return stops;
}

Claim Claims::completing(const Claim& known, const cv::Mat& ghost) const
{
    Claim result{known.least.clone(), known.most.clone()};
    forPlaces(ghost.size(), [&](int place) {
        if (ghost.ptr<float>()[place] >= 0.5f)
            return;
        const OfPixel own = at(place);
        short *least = result.least.ptr<short>() + 3 * place,
              *most = result.most.ptr<short>() + 3 * place;
        for (int i = 0; i < 3; ++i)
            if ((least[i] == -Claim::unknown || most[i] == Claim::unknown)
                && own.least[i] > -Claim::unknown && own.most[i] < Claim::unknown) {
                least[i] = own.least[i];
                most[i] = own.most[i];
            }
    });
    return result;
}
