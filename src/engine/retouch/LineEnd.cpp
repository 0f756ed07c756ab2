/*
 * Measures how clearly a line runs up to a hole and adjusts its end until it fits best.
 * readShade() reads colours between pixels, look() averages them along the bent course into a
 * profile across the line, and refine() calls look() for slightly different directions and bends,
 * keeping the clearest. likeness() compares the profiles of two ends.
 */
#include "retouch/LineEnd.h"

#include <algorithm>

using Shade = HoledPicture::Shade;

static constexpr int reach = LineProfile::reach;
static constexpr float sharpestBend = 0.06f;
// The weights add up to 1, so the sum in measure() is a mean. They are symmetric, so reversed()
// can keep mean and contrast.
static constexpr std::array<float, 2 * reach + 1> importance{
    0.04f, 0.08f, 0.12f, 0.16f, 0.2f, 0.16f, 0.12f, 0.08f, 0.04f}; // across a line

bool HoledPicture::isHole(cv::Point2f place) const
{
    const cv::Point pixel(cvRound(place.x), cvRound(place.y));
    return cv::Rect({}, hole.size()).contains(pixel) && hole.at<uchar>(pixel);
}

bool HoledPicture::readShade(cv::Point2f place, Shade& shade) const
{
    const int x = cvFloor(place.x), y = cvFloor(place.y);
    // All four neighbours must exist, even those that would get no weight.
    if (x < 0 || y < 0 || x + 1 >= hole.cols || y + 1 >= hole.rows)
        return false;
    const float right = place.x - float(x), below = place.y - float(y);
    shade = {};
    for (int i = 0; i < 4; ++i) {
        const cv::Point pixel(x + i % 2, y + i / 2);
        const float weight = (i % 2 ? right : 1 - right) * (i / 2 ? below : 1 - below);
        // A neighbour that hardly counts may be a hole. At a whole pixel the weights are 1, 0, 0,
        // 0 and only that pixel matters.
        if (weight < 0.01f)
            continue;
        if (hole.at<uchar>(pixel))
            return false;
        const auto& color = pixels.at<cv::Vec3w>(pixel);
        shade += Shade(color[0], color[1], color[2]) * (weight / 65535);
    }
    return true;
}

// ---- across the line

void LineProfile::measure()
{
    mean = {};
    for (size_t i = 0; i < shades.size(); ++i)
        mean += shades[i] * importance[i];
    contrast = 0;
    for (size_t i = 0; i < shades.size(); ++i)
        contrast += importance[i] * float(cv::norm(shades[i] - mean));
}

LineProfile LineProfile::reversed() const
{
    LineProfile profile = *this;
    std::ranges::reverse(profile.shades);
    return profile;
}

float LineProfile::likeness(const LineProfile& other, int halves) const
{
    const auto otherAt = [&](int i) { return other.shades[std::clamp(i, 0, 2 * reach)]; };
    float together = 0, first = 0, second = 0;
    for (int i = 0; i <= 2 * reach; ++i) {
        // The shift is in half places: with halves 1, shade 4 meets the average of the other's 4
        // and 5. The right shift rounds down for negative places too.
        const int place = 2 * i + halves;
        const Shade a = shades[i] - mean;
        const Shade b = (otherAt(place >> 1) + otherAt((place + 1) >> 1)) * 0.5f - other.mean;
        together += importance[i] * a.dot(b);
        first += importance[i] * a.dot(a);
        second += importance[i] * b.dot(b);
    }
    // Between -1 and 1; the small term makes flat profiles give 0 instead of a division by zero.
    return together / std::sqrt(first * second + 1e-12f);
}

// ---- along the line

cv::Point2f LineEnd::placeOutside(float away, float across) const
{
    const cv::Point2f right = rightOf(direction);
    // The turn grows with the distance: bend 0.02 at 10 pixels is a turn of 0.2 and moves the
    // place 1 pixel to the right.
    const float turn = bend * away;
    return place - direction * away + right * (0.5f * turn * away)
        + (right + direction * turn) * across;
}

void LineEnd::look(const HoledPicture& picture, float size)
{
    clearness = 0;
    float change = 0;
    for (int i = 0; i <= 2 * reach; ++i) {
        std::array<Shade, run> along;
        int count = 0;
        for (int step = 0; step < run; ++step)
            if (picture.readShade(
                    placeOutside(float(step) * size, float(i - reach) * size), along[count]))
                ++count;
        // Up to three samples may be missing. Leaving here keeps clearness at 0 with the profile
        // partly rewritten.
        if (count < run - 3)
            return;
        Shade mean;
        for (int k = 0; k < count; ++k)
            mean += along[k] / float(count);
        for (int k = 0; k < count; ++k)
            change += importance[i] * float(cv::norm(along[k] - mean)) / float(count);
        profile.shades[i] = mean;
    }
    profile.measure();
    // Contrast 0.1 with change 0.0175 gives 5. The added term keeps the quotient finite when
    // nothing changes along the line.
    if (profile.contrast > 0.015f)
        clearness = profile.contrast / (change + 0.0025f);
}

void LineEnd::refine(const HoledPicture& picture, float size)
{
    look(picture, size);
    // Five rounds, from 0.05 down to 0.003125, each starting from the best end of the last.
    for (float step = 0.05f; step > 0.002f; step /= 2) {
        LineEnd best = *this;
        for (int i = 0; i < 9; ++i) {
            LineEnd other = *this;
            const float angle = float(i % 3 - 1) * step;
            // The bend that turns the line by step at half the run's distance, so both changes
            // have a similar effect.
            const float more = float(i / 3 - 1) * step / (size * run / 2);
            other.direction = direction * std::cos(angle) + rightOf(direction) * std::sin(angle);
            other.bend = std::clamp(bend + more, -sharpestBend / size, sharpestBend / size);
            other.look(picture, size);
            if (other.clearness > best.clearness)
                best = other;
        }
        *this = best;
    }
}
