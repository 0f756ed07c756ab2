#include "retouch/erasing.h"

#include "layers/KXLayer.h"
#include "light/forRows.h"
#include "picturefiles/Source.h"
#include "rendering/Renderer.h"
#include "resources/KXSLocalization.h"
#include "retouch/removal.h"
#include "retouch/resultLayer.h"

#include <opencv2/imgproc.hpp>

static cv::Mat grown(const cv::Mat& marks, int by)
{
    const cv::Rect used = cv::boundingRect(marks);
    const cv::Rect part
        = cv::Rect(used.x - by, used.y - by, used.width + 2 * by, used.height + 2 * by)
        & cv::Rect({}, marks.size());
    const cv::Size size(2 * by + 1, 2 * by + 1);
    cv::Mat result = cv::Mat::zeros(marks.size(), CV_8UC1), grownPart = result(part);
    cv::dilate(marks(part), grownPart, cv::getStructuringElement(cv::MORPH_ELLIPSE, size));
    return result;
}

// CV_8UC1, 255 where an earlier result covers the picture.
static cv::Mat erasedBefore(const PictureState& picture)
{
    const QSize size = picture.canvasSize;
    cv::Mat erased = cv::Mat::zeros(size.height(), size.width(), CV_8UC1);
    for (size_t i = 1; i < picture.layers.size(); ++i) {
        const LayerState& layer = *picture.layers[i];
        if (!layer.source || !layer.isEnabled)
            continue;
        forRows(erased.rows, [&](int begin, int end) {
            const QRect rows(0, begin, erased.cols, end - begin);
            cv::Mat part = erased.rowRange(begin, end);
            part |= coverageOfPicture(layer, rows, picture) > 0;
        });
    }
    return erased;
}

static cv::Mat withAlpha(const cv::Mat& pixels, const cv::Mat& isOpaque)
{
    cv::Mat result(pixels.size(), CV_16UC4);
    forRows(pixels.rows, [&](int begin, int end) {
        cv::Mat alpha, rows = result.rowRange(begin, end);
        isOpaque.rowRange(begin, end).convertTo(alpha, CV_16U, 257);
        cv::merge(std::vector<cv::Mat>{pixels.rowRange(begin, end), alpha}, rows);
    });
    return result;
}

static Result<PictureFile> erased(
    const PictureState::Ref& picture, const MaskPixels& marks, std::stop_token stop)
{
    Result<PictureFile> file = finishedPicture(picture, stop);
    if (!file)
        return file;

    // Soft edges and shadows of the objects reach beyond what was marked.
    const QSize size = picture->canvasSize;
    const int margin = 2 + std::max(size.width(), size.height()) / 2000;
    const cv::Mat places = grown(marks.plane() > 0, margin);
    if (!removeMarked(file->pixels, places, stop))
        return Failure{stop.stop_requested()
                ? QString(renderWasCancelled)
                : localized("Too little of the picture is left to fill the marked places. "
                            "Please mark less.")};

    file->pixels = withAlpha(file->pixels, grown(places, 1) | erasedBefore(*picture));
    return file;
}

Result<std::shared_ptr<KXLayer>> erasingLayer(const PictureState::Ref& picture,
    const MaskPixels& marks, const QString& path, std::stop_token stop)
{
    auto file = erased(picture, marks, stop);
    if (!file)
        return Failure{file.error()};
    return layerWithPicture(std::move(*file), path);
}
