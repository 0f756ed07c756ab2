#include "rendering/Renderer.h"

#include "pictures/parts.h"
#include "rendering/Output.h"
#include "rendering/Run.h"

#include <opencv2/imgproc.hpp>

// How the pixels of the result lie in the picture.
struct Layout {
    Grid grid;
    QTransform toGrid; // from pixels of the result, top left origin

    Layout(const PictureState& picture, const RenderRequest& request);

    bool isStraight() const // each pixel of the result is one of the grid
    {
        return std::abs(toGrid.m11() - 1) + std::abs(toGrid.m12()) + std::abs(toGrid.m21())
            + std::abs(toGrid.m22() - 1)
            < 1e-6;
    }

    // The pixels of the grid that a rectangle of the result needs; at least one.
    QRect needed(QRect part) const;
};

static QRectF fromTop(QRectF region, double height)
{
    return {region.x(), height - region.y() - region.height(), region.width(), region.height()};
}

static Grid gridFor(const PictureState& picture, QSizeF scale, double largestScale, QPointF corner)
{
    return Grid(picture,
        {std::min(scale.width(), largestScale), std::min(scale.height(), largestScale)}, corner);
}

static QTransform canvasFromFrame(const PictureState& picture, const RenderRequest& request)
{
    return request.appliesCrop ? picture.croppedFromCanvas().inverted() : QTransform();
}

// The place on the canvas that should be a corner of the grid's pixels, so that those of the result
// are the same. A turned crop is sampled between them anyway: there the canvas's own pixels serve
// best, which need no sampling before.
static QPointF cornerOfGrid(const PictureState& picture, const RenderRequest& request)
{
    const QTransform toCanvas = canvasFromFrame(picture, request);
    if (toCanvas.type() > QTransform::TxScale)
        return {};
    const double height
        = request.appliesCrop ? picture.croppedSize().height() : picture.canvasSize.height();
    return toCanvas.map(fromTop(request.region, height).topLeft());
}

Layout::Layout(const PictureState& picture, const RenderRequest& request)
    : grid(gridFor(picture,
        {request.size.width() / request.region.width(),
            request.size.height() / request.region.height()},
        request.largestScale, cornerOfGrid(picture, request)))
{
    const double height
        = request.appliesCrop ? picture.croppedSize().height() : picture.canvasSize.height();
    const QRectF region = fromTop(request.region, height);
    toGrid = QTransform::fromScale(
                 region.width() / request.size.width(), region.height() / request.size.height())
        * QTransform::fromTranslate(region.x(), region.y()) * canvasFromFrame(picture, request)
        * grid.toCanvas.inverted();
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
        return nearest(part.translated(qRound(toGrid.dx()), qRound(toGrid.dy())), grid.rect());
    return nearest(
        toGrid.mapRect(QRectF(part)).toAlignedRect().adjusted(-3, -3, 3, 3), grid.rect());
}

// The pixels of a part of the result, out of a tile that holds what it needs.
static Tile turned(const Tile& from, const QTransform& toGrid, QRect part)
{
    cv::Mat x(part.height(), part.width(), CV_32FC1), y(part.height(), part.width(), CV_32FC1);
    for (int row = 0; row < part.height(); ++row)
        for (int column = 0; column < part.width(); ++column) {
            const QPointF place
                = toGrid.map(QPointF(part.x() + column + 0.5, part.y() + row + 0.5)) - from.origin;
            x.at<float>(row, column) = float(place.x() - 0.5);
            y.at<float>(row, column) = float(place.y() - 0.5);
        }
    Tile tile(part);
    for (int channel = 0; channel < 3; ++channel)
        cv::remap(from.planes[channel], tile.planes[channel], x, y, cv::INTER_CUBIC,
            cv::BORDER_REPLICATE);
    return tile;
}

// Of a request that leaves out its region or its size.
static RenderRequest completed(RenderRequest request)
{
    const PictureState& picture = *request.picture;
    if (request.region.isNull())
        request.region = QRectF(
            QPointF(), request.appliesCrop ? picture.croppedSize() : QSizeF(picture.canvasSize));
    if (!request.size.isValid()) {
        const QSizeF all = request.region.size();
        const double scale
            = std::min(1.0, request.longestSide / std::max(all.width(), all.height()));
        request.size = (all * scale).toSize().expandedTo({1, 1});
    }
    return request;
}

Result<KXImage::Ref> render(const RenderRequest& asked, RenderCache& cache)
{
    const RenderRequest request = completed(asked);
    const Program program(request.picture, request.content, request.mapSide);
    if (program.steps.empty() || request.region.isEmpty() || request.size.isEmpty())
        return Failure{QStringLiteral("There is nothing to render")};

    const Layout layout(*request.picture, request);
    const QRect all(QPoint(), request.size);
    Run run(program, cache, request.stop);
    if (!run.prepare() || !run.begin(layout.grid, layout.needed(all)))
        return Failure{renderWasCancelled};

    const Output output(request);
    cv::Mat pixels = output.makePixels(request.size);
    const bool isStraight = layout.isStraight() && layout.needed(all).size() == request.size;
    const auto make = [&](QRect part) {
        Tile tile = run.finishedTile(layout.grid, layout.needed(part));
        tile = isStraight ? tile.inside(layout.needed(part)) : turned(tile, layout.toGrid, part);
        output.write(tile, pixels, part.topLeft());
    };
    if (!forEachPart(all, run.remainingReach(layout.grid), request.stop, make))
        return Failure{renderWasCancelled};
    return std::make_shared<KXImage>(pixels, output.colorSpace());
}
