#include "rendering/Renderer.h"

#include "pictures/parts.h"
#include "rendering/Layout.h"
#include "rendering/Output.h"
#include "rendering/Run.h"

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

static Result<> waitForFullPictures(const Program& program, std::stop_token stop)
{
    for (const Step& step : program.steps)
        if (step.source)
            if (const Result<> whole = step.source->waitUntilComplete(stop); !whole)
                return whole;
    return {};
}

Result<KXImage::Ref> render(const RenderRequest& asked, RenderCache& cache)
{
    const RenderRequest request = completed(asked);
    const Program program(request.picture, request.content, request.mapSide);
    if (program.steps.empty() || request.region.isEmpty() || request.size.isEmpty())
        return Failure{QStringLiteral("There is nothing to render")};
    if (request.needsFullPictures)
        if (const Result<> whole = waitForFullPictures(program, request.stop); !whole)
            return whole.error();

    const Layout layout(*request.picture, request);
    const QRect all(QPoint(), request.size);
    Run run(program, cache, request.stop);
    if (!run.prepare() || !run.begin(layout.grid, layout.needed(all)))
        return Failure{renderWasCancelled};

    const Output output(request);
    cv::Mat pixels = output.makePixels(request.size);
    const auto make = [&](QRect part) {
        Tile tile = layout.result(
            part, [&](QRect needed) { return run.finishedTile(layout.grid, needed); });
        output.write(tile, pixels, part.topLeft());
    };
    if (!forEachPart(all, run.remainingReach(layout.grid), request.stop, make))
        return Failure{renderWasCancelled};
    return std::make_shared<KXImage>(pixels, output.colorSpace());
}
