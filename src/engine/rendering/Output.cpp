#include "rendering/Output.h"

static constexpr float almostWhite = 0.996f, almostBlack = 0.004f;

// An 8 bit sRGB color in another space.
static Color colorIn(const ColorProfile& space, Color code)
{
    Tile pixel(QRect(0, 0, 1, 1));
    pixel.planes[0] = code.r / 255;
    pixel.planes[1] = code.g / 255;
    pixel.planes[2] = code.b / 255;
    ColorProfile::sRGB()->toWorking(pixel);
    space.fromWorking(pixel);
    return {*pixel.row(0, 0), *pixel.row(1, 0), *pixel.row(2, 0)};
}

Output::Output(const RenderRequest& request)
    : m_request(request)
    , m_colorSpace(request.profile ? request.profile : ColorProfile::withCode(request.colorSpace))
    , m_highlightMark(colorIn(*m_colorSpace, {230, 40, 40}))
    , m_shadowMark(colorIn(*m_colorSpace, {40, 90, 230}))
{
}

static int typeOfDepth(int depth)
{
    return depth == 8 ? CV_8UC3 : depth == 16 ? CV_16UC3 : CV_32FC3;
}

cv::Mat Output::makePixels(QSize size) const
{
    return cv::Mat(size.height(), size.width(), typeOfDepth(m_request.depth));
}

static VECTORIZED void markClipping(
    Tile& tile, bool highlights, bool shadows, Color high, Color low)
{
    forEachPixel(tile, [=](Color c) {
        const bool isHigh = highlights && largest(c) >= almostWhite;
        const bool isLow = shadows && largest(c) <= almostBlack;
        return Color{isHigh ? high.r
                : isLow     ? low.r
                            : c.r,
            isHigh      ? high.g
                : isLow ? low.g
                        : c.g,
            isHigh      ? high.b
                : isLow ? low.b
                        : c.b};
    });
}

static VECTORIZED void showOnlyWhite(Tile& tile)
{
    forEachPixel(tile, [](Color c) {
        return eachChannel(c, [](float x) { return x >= almostWhite ? 1.f : 0.f; });
    });
}

static VECTORIZED void showOnlyBlack(Tile& tile)
{
    forEachPixel(tile, [](Color c) {
        return eachChannel(c, [](float x) { return x <= almostBlack ? 0.f : 1.f; });
    });
}

void Output::mark(Tile& tile) const
{
    if (m_request.overlayPixelsType == WhitePixels)
        showOnlyWhite(tile);
    else if (m_request.overlayPixelsType == BlackPixels)
        showOnlyBlack(tile);
    else if (m_request.marksHighlights || m_request.marksShadows)
        markClipping(
            tile, m_request.marksHighlights, m_request.marksShadows, m_highlightMark, m_shadowMark);
}

template <class T>
static VECTORIZED void writeRow(
    const float* r, const float* g, const float* b, T* to, int count, float largest)
{
    const auto code = [largest](float x) {
        return T(int(std::min(x > 0 ? x : 0.f, 1.f) * largest + 0.5f)); // also turns NaN into 0
    };
    for (int x = 0; x < count; ++x) {
        to[3 * x] = code(r[x]);
        to[3 * x + 1] = code(g[x]);
        to[3 * x + 2] = code(b[x]);
    }
}

static VECTORIZED void writeFloatRow(
    const float* r, const float* g, const float* b, float* to, int count, bool isClamped)
{
    const auto kept = [isClamped](float x) {
        const float limited = std::min(x > 0 ? x : 0.f, 1.f);
        return isClamped ? limited : x;
    };
    for (int x = 0; x < count; ++x) {
        to[3 * x] = kept(r[x]);
        to[3 * x + 1] = kept(g[x]);
        to[3 * x + 2] = kept(b[x]);
    }
}

static VECTORIZED void clamp(Tile& tile)
{
    forEachPixel(tile, [](Color c) {
        return eachChannel(c, [](float x) { return std::min(x > 0 ? x : 0.f, 1.f); });
    });
}

void Output::write(Tile& tile, cv::Mat& pixels, QPoint at) const
{
    if (m_colorSpace != ColorProfile::working()) {
        if (m_request.isClamped || m_request.depth < 32)
            clamp(tile); // else burnt colors would change in another space
        m_colorSpace->fromWorking(tile);
    }
    mark(tile);
    const int width = tile.width();
    for (int y = 0; y < tile.height(); ++y) {
        const float *r = tile.row(0, y), *g = tile.row(1, y), *b = tile.row(2, y);
        uchar* row = pixels.ptr(at.y() + y) + at.x() * pixels.elemSize();
        switch (pixels.depth()) {
        case CV_8U:
            writeRow(r, g, b, row, width, 255.f);
            break;
        case CV_16U:
            writeRow(r, g, b, reinterpret_cast<quint16*>(row), width, 65535.f);
            break;
        default:
            writeFloatRow(r, g, b, reinterpret_cast<float*>(row), width, m_request.isClamped);
        }
    }
}
