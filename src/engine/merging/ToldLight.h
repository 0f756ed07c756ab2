#pragma once

#include "merging/mergedLight.h"

// What frames tell of the light at one place of their reduced pictures, and what that weighs.
struct ToldLight {
    Color sum;
    float weight = 0;

    void add(const ToldLight& other)
    {
        sum = sum + other.sum;
        weight += other.weight;
    }
    Color mean() const { return sum * (1 / std::max(weight, 1e-20f)); }
};

// The values are those of a pixel of the frame, which got this many times the light of the
// reference.

inline Color lightOf(const MergeFrame& frame, const float* values)
{
    const LightCurve& curve = *frame.curve;
    return {curve(values[0]), curve(values[1]), curve(values[2])};
}

// 1 where a color is clipped.
inline float fullnessOf(const MergeFrame& frame, const float* values)
{
    const Color full = frame.clippedFrom;
    return std::max({values[0] / full.r, values[1] / full.g, values[2] / full.b});
}

inline ToldLight toldBy(
    const MergeFrame& frame, const float* values, float time, float trust, float leastWeight = 0)
{
    const Color light = lightOf(frame, values);
    const float weight
        = std::max(weightOfPixel(fullnessOf(frame, values), largest(light), time), leastWeight)
        * trust;
    return {light * frame.gain * (weight / time), weight};
}

inline float trustAt(int place, const cv::Mat& trust)
{
    return trust.empty() ? 1 : trust.ptr<float>()[place];
}
