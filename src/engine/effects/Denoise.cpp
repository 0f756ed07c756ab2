#include "effects/Denoise.h"

#include "light/Wavelets.h"

#include <algorithm>
#include <vector>

static constexpr int steps = 8;

namespace {
// One level: all details of a place are weakened by what noise of their brightness would leave.
class Shrinking {
public:
    Shrinking(
        const WaveletLevel& level, const NoiseProfile& noise, const DenoiseStrength& strength);
    void operator()(std::span<cv::Mat> details, const cv::Mat& brightness);

private:
    std::array<std::array<float, steps + 1>, 3> m_variance{};
    float m_threshold[3]{};
    int m_radius = 1;
};
}

Shrinking::Shrinking(
    const WaveletLevel& level, const NoiseProfile& noise, const DenoiseStrength& strength)
    : m_radius(std::max(1, int(std::lround(level.distance))))
{
    constexpr float luminance[] = {1.1f, 1.3f, 1.3f, 1.2f, 1.2f};
    m_threshold[0] = strength.luminance / 60 * luminance[level.number];
    if (level.number >= strength.levels)
        m_threshold[0] = 0;
    m_threshold[1] = m_threshold[2] = strength.color / 60 * 2;
    for (int plane = 0; plane < 3; ++plane)
        for (int step = 0; step <= steps; ++step) {
            const float deviation = noise.planes[plane].deviation[std::min(step, steps - 1)]
                * noise.planes[plane].coarseness[level.number] * level.noise;
            m_variance[plane][step] = deviation * deviation;
        }
}

// Sum of the squares in a box around each pixel of a row.
class BoxEnergy {
public:
    BoxEnergy(const cv::Mat& plane, int radius)
        : m_plane(plane)
        , m_radius(radius)
        , m_squares(2 * radius + 1, std::vector<float>(plane.cols))
        , m_sum(plane.cols + 2 * radius)
    {
        for (int y = 0; y < std::min(radius, plane.rows); ++y)
            squareRow(y);
    }

    [[gnu::always_inline]] inline void row(int y, float* __restrict mean)
    {
        const int width = m_plane.cols;
        if (y + m_radius < m_plane.rows)
            squareRow(y + m_radius);
        float* __restrict sum = m_sum.data() + m_radius;
        std::fill(m_sum.begin(), m_sum.end(), 0.f);
        for (int i = -m_radius; i <= m_radius; ++i) {
            const int at = cv::borderInterpolate(y + i, m_plane.rows, cv::BORDER_REFLECT_101);
            const float* __restrict squares = m_squares[at % m_squares.size()].data();
            for (int x = 0; x < width; ++x)
                sum[x] += squares[x];
        }
        for (int i = 1; i <= m_radius; ++i) {
            sum[-i] = sum[cv::borderInterpolate(-i, width, cv::BORDER_REFLECT_101)];
            sum[width - 1 + i]
                = sum[cv::borderInterpolate(width - 1 + i, width, cv::BORDER_REFLECT_101)];
        }
        const float share = 1.f / ((2 * m_radius + 1) * (2 * m_radius + 1));
        for (int x = 0; x < width; ++x)
            mean[x] = sum[x - 1] + sum[x] + sum[x + 1];
        for (int i = 2; i <= m_radius; ++i)
            for (int x = 0; x < width; ++x)
                mean[x] += sum[x - i] + sum[x + i];
        for (int x = 0; x < width; ++x)
            mean[x] = mean[x] * share + 1e-12f;
    }

private:
    [[gnu::always_inline]] inline void squareRow(int y)
    {
        const float* __restrict detail = m_plane.ptr<float>(y);
        float* __restrict square = m_squares[y % m_squares.size()].data();
        for (int x = 0; x < m_plane.cols; ++x)
            square[x] = detail[x] * detail[x];
    }

    const cv::Mat& m_plane;
    int m_radius;
    std::vector<std::vector<float>>
        m_squares; // of the rows around, each at its number modulo count
    std::vector<float> m_sum;
};

VECTORIZED void Shrinking::operator()(std::span<cv::Mat> details, const cv::Mat& brightness)
{
    const int width = brightness.cols;
    BoxEnergy boxes[3] = {{details[0], m_radius}, {details[1], m_radius}, {details[2], m_radius}};
    std::vector<float> energy(width), edge(width);
    float* __restrict m = energy.data();
    float* __restrict e = edge.data();
    for (int y = 0; y < brightness.rows; ++y) {
        const float* __restrict b = brightness.ptr<float>(y);
        for (int plane = 0; plane < 3; ++plane) {
            boxes[plane].row(y, m);
            float* __restrict d = details[plane].ptr<float>(y);
            const float* __restrict variances = m_variance[plane].data();
            const float threshold = m_threshold[plane] * m_threshold[plane];
            for (int x = 0; x < width; ++x) {
                const float place = clamped(b[x] * steps - 0.5f, 0, steps - 1.001f);
                const int step = int(place);
                const float v
                    = variances[step] + (variances[step + 1] - variances[step]) * (place - step);
                const float n = v * threshold;
                const float square = d[x] * d[x];
                const float shrunk = std::max(0.f, m[x] - n) / m[x]
                    * (0.5f + 0.5f * square / (square + 0.5f * n + 1e-12f));
                if (plane == 0) {
                    e[x] = 0.7f * std::max(0.f, 1 - 6 * 1.5f * v / m[x]);
                    d[x] *= shrunk;
                } else {
                    d[x] *= mix(shrunk, m[x] / (m[x] + 0.25f * n), e[x]);
                }
            }
        }
    }
}

void denoise(Tile& tile, const NoiseProfile& noise, const DenoiseStrength& strength, double scale)
{
    splitLuma(tile);
    const int levels = strength.levels + (strength.color > 0 ? 1 : 0);
    changeDetails(tile.planes, tile.origin, scale, levels,
        [&](const WaveletLevel& level, std::span<cv::Mat> details,
            std::span<const cv::Mat> smoothed) {
            Shrinking(level, noise, strength)(details, smoothed[0]);
        });
    joinLuma(tile);
}

int reachOfDenoise(const DenoiseStrength& strength, double scale)
{
    return reachOfWavelets(strength.levels + 1, scale);
}
