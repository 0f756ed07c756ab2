#include "retouch/resultLayer.h"

#include "layers/KXLayer.h"
#include "light/forRows.h"
#include "picturefiles/Source.h"
#include "picturefiles/TextureFile.h"
#include "pictures/KXImage.h"
#include "rendering/KXVqrlService.h"
#include "rendering/Renderer.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

// Colors are kept in whole squares around what is opaque: smaller forms of the picture mix them
// from there. The rest is black, which takes no room in the file.
static void clearTransparentPlaces(cv::Mat& pixels)
{
    static constexpr int side = 64, reach = 8;
    forRows((pixels.rows + side - 1) / side, [&](int begin, int end) {
        for (int y = begin * side; y < std::min(end * side, pixels.rows); y += side)
            for (int x = 0; x < pixels.cols; x += side) {
                const cv::Rect all({}, pixels.size());
                const cv::Rect around(x - reach, y - reach, side + 2 * reach, side + 2 * reach);
                cv::Mat alpha;
                cv::extractChannel(pixels(around & all), alpha, 3);
                if (!cv::countNonZero(alpha))
                    pixels(cv::Rect(x, y, side, side) & all) = cv::Scalar::all(0);
            }
    });
}

// The file has 16 bits for each float. So has the layer from the beginning, else it would look a
// little different when the document is opened again.
static void roundAsInFile(cv::Mat& pixels)
{
    forRows(pixels.rows, [&](int begin, int end) {
        cv::Mat rows = pixels.rowRange(begin, end), kept;
        cv::convertFp16(rows, kept);
        cv::convertFp16(kept, rows);
    });
}

Result<PictureFile> finishedPicture(const PictureState::Ref& picture, std::stop_token stop)
{
    const auto image = render({.picture = picture,
                                  .appliesCrop = false,
                                  .depth = 16,
                                  .needsFullPictures = true,
                                  .stop = stop},
        sharedRenderCache());
    if (!image)
        return Failure{image.error()};
    PictureFile file;
    file.profile = (*image)->colorSpace();
    file.info.size = picture->canvasSize;
    file.info.showsScene = showScene(picture->layers);
    file.pixels = (*image)->pixels();
    return file;
}

Result<std::shared_ptr<KXLayer>> layerWithPicture(PictureFile file, const QString& path)
{
    if (file.pixels.channels() == 4)
        clearTransparentPlaces(file.pixels);
    if (file.pixels.depth() == CV_32F)
        roundAsInFile(file.pixels);
    if (!path.isEmpty() && !writeTexture(file, path))
        return Failure{localized("The result can't be written to the disk.")};
    const auto state = std::make_shared<LayerState>(*KXLayer().snapshot());
    state->textureName = QFileInfo(path).fileName();
    state->source = Source::fromFile(std::move(file));
    return std::make_shared<KXLayer>(state);
}
