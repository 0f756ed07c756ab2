#include "layers/luminosityMask.h"

#include "layers/KXMask.h"
#include "pictures/KXImage.h"

#include <tbb/parallel_for.h>

static VECTORIZED void writeBrightness(const quint16* from, quint16* to, int count)
{
    constexpr float scale = 1 / 65535.f;
    for (int x = 0; x < count; ++x) {
        const Color value{from[3 * x] * scale, from[3 * x + 1] * scale, from[3 * x + 2] * scale};
        to[x] = quint16(int(clamped(brightness(value)) * 65535 + 0.5f));
    }
}

std::shared_ptr<KXMask> luminosityMask(const KXImage& picture)
{
    const cv::Mat& pixels = picture.pixels();
    cv::Mat plane(pixels.rows, pixels.cols, CV_16UC1);
    tbb::parallel_for(0, pixels.rows, [&](int y) {
        writeBrightness(pixels.ptr<quint16>(y), plane.ptr<quint16>(y), pixels.cols);
    });
    MaskState state;
    state.pixels = MaskPixels::fromPlane(plane);
    return std::make_shared<KXMask>(state);
}
