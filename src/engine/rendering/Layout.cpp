#include "rendering/Layout.h"

#include "rendering/Renderer.h"

#include <opencv2/imgproc.hpp>

static QRectF fromTop(QRectF region, double height)
{
    return {region.x(), height - region.y() - region.height(), region.width(), region.height()};
}

static double heightOfFrame(const PictureState& picture, const RenderRequest& request)
{
    return request.appliesCrop ? picture.croppedSize().height() : picture.canvasSize.height();
}

static QTransform canvasFromFrame(const PictureState& picture, const RenderRequest& request)
{
    return request.appliesCrop ? picture.croppedFromCanvas().inverted() : QTransform();
}

// The place on the canvas that should be a corner of the grid's pixels, so that those of the result
// are the same. A turned or magnified picture is sampled between them anyway: there the canvas's
// own pixels serve best, which need no sampling before.
static QPointF cornerOfGrid(const PictureState& picture, const RenderRequest& request)
{
    const QTransform toCanvas = canvasFromFrame(picture, request);
    const bool isMagnified = request.size.width() > request.region.width() * (1 + 1e-6);
    if (toCanvas.type() > QTransform::TxScale || isMagnified)
        return {};
    return toCanvas.map(fromTop(request.region, heightOfFrame(picture, request)).topLeft());
}

static Grid gridFor(const PictureState& picture, const RenderRequest& request)
{
    const auto scale = [&](double pixels, double length) {
        return std::min(pixels / length, request.largestScale);
    };
    return Grid(picture,
        {scale(request.size.width(), request.region.width()),
            scale(request.size.height(), request.region.height())},
        cornerOfGrid(picture, request));
}

Layout::Layout(const PictureState& picture, const RenderRequest& request)
    : grid(gridFor(picture, request))
{
    const QRectF region = fromTop(request.region, heightOfFrame(picture, request));
    m_toGrid = QTransform::fromScale(
                   region.width() / request.size.width(), region.height() / request.size.height())
        * QTransform::fromTranslate(region.x(), region.y()) * canvasFromFrame(picture, request)
        * grid.toCanvas.inverted();
    m_isCopy = isStraight() && needed(QRect(QPoint(), request.size)).size() == request.size;
}

bool Layout::isStraight() const
{
    return std::abs(m_toGrid.m11() - 1) + std::abs(m_toGrid.m12()) + std::abs(m_toGrid.m21())
        + std::abs(m_toGrid.m22() - 1)
        < 1e-6;
}

// Beside the picture its edge goes on.
static QRect nearest(QRect part, QRect picture)
{
    if (part.intersects(picture))
        return part & picture;
    const QPoint corner(std::clamp(part.x(), picture.left(), picture.right()),
        std::clamp(part.y(), picture.top(), picture.bottom()));
    return {corner, QSize(1, 1)};
}

QRect Layout::needed(QRect part) const
{
    if (isStraight())
        return nearest(part.translated(qRound(m_toGrid.dx()), qRound(m_toGrid.dy())), grid.rect());
    return nearest(
        m_toGrid.mapRect(QRectF(part)).toAlignedRect().adjusted(-3, -3, 3, 3), grid.rect());
}

static Tile turned(const Tile& from, const QTransform& toGrid, QRect part)
{
    cv::Mat x(part.height(), part.width(), CV_32FC1), y(part.height(), part.width(), CV_32FC1);
    for (int row = 0; row < part.height(); ++row) {
        const QPointF start = toGrid.map(QPointF(part.x() + 0.5, part.y() + row + 0.5))
            - from.origin - QPointF(0.5, 0.5);
        for (int column = 0; column < part.width(); ++column) {
            x.at<float>(row, column) = float(start.x() + column * toGrid.m11());
            y.at<float>(row, column) = float(start.y() + column * toGrid.m12());
        }
    }
    cv::Mat pixels, result; // all channels at once, since each place is weighed anew
    cv::merge(from.planes.data(), 3, pixels);
    cv::remap(pixels, result, x, y, cv::INTER_CUBIC, cv::BORDER_REPLICATE);
    Tile tile;
    tile.origin = part.topLeft();
    cv::split(result, tile.planes.data());
    return tile;
}

Tile Layout::result(QRect part, const std::function<Tile(QRect needed)>& tileOfGrid) const
{
    const QRect pixels = needed(part);
    const Tile tile = tileOfGrid(pixels);
    return m_isCopy ? tile.inside(pixels) : turned(tile, m_toGrid, part);
}
