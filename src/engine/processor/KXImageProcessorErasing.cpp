#include "processor/KXImageProcessor.h"

#include "layers/KXMask.h"
#include "layers/TextureFile.h"
#include "processor/erasing.h"
#include "rendering/KXVqrlService.h"
#include "resources/KXSLocalization.h"
#include "time/KXDelayedCall.h"

#include <QFileInfo>

// ---- a copy to work on, which holds the picture as it is seen

void KXImageProcessor::obtainProcessorWithRasterizedImage(std::function<void(Processor)> completion)
{
    RenderRequest request;
    request.region = QRectF(QPointF(), imageSize());
    request.size = request.region.size().toSize();
    request.depth = 16;
    const auto image = std::make_shared<Image>();
    auto operation = std::make_shared<KXOperation>("rasterize",
        [image, request, picture = state(), stop = m_loadStop.get_token()](KXOperation&) {
            *image = render(picture, request, sharedRenderCache(), stop).value_or(nullptr);
        });
    operation->completionBlock = m_guard([this, image, completion](KXOperation&) {
        completion(*image ? makeWorkingCopy(**image) : nullptr);
    });
    m_loads.addOperation(std::move(operation));
}

KXImageProcessor::Processor KXImageProcessor::makeWorkingCopy(const KXImage& image) const
{
    PictureFile file;
    file.pixels = image.pixels();
    file.profile = image.colorSpace();
    file.info.size = QSize(file.pixels.cols, file.pixels.rows);
    file.info.orientation = m_orientation;
    PictureState picture;
    picture.orientation = m_orientation;
    picture.canvasSize = file.info.size;
    picture.layers
        = {makeLayer(initialLayer()->name(), Source::fromFile(std::move(file)))->snapshot()};

    const Processor copy = makeCopy(picture, false);
    copy->m_path.clear(); // the file holds another picture
    copy->m_loadedImageState = 4;
    copy->m_isCopy = false;
    copy->m_notifies = true;
    return copy;
}

// ---- erasing

void KXImageProcessor::makeNewEraseLayer()
{
    const Layer marking = createLayer(); // without a filter, so that it doesn't show
    if (!marking)
        return;
    marking->setName(localized("Erase"));
    setEditedLayer(marking);
}

void KXImageProcessor::clearEraseLayer()
{
    if (m_editedLayer)
        m_editedLayer->mask()->clearMaskWithNextDelete(false);
}

void KXImageProcessor::applyEraseCompletion(std::function<void(Layer result)> completion,
    std::function<void(QString title, QString message)> failure)
{
    finishDrawing();
    const Layer marking = m_editedLayer;
    if (!marking || marking->isMaskEmpty()) {
        callLater(0, [completion] { completion(nullptr); });
        return;
    }

    const QString path
        = m_historyManager ? m_historyManager->newTexturePathWithExtension("tif") : QString();
    const auto layer = std::make_shared<LayerState>(*makeLayer(marking->name())->snapshot());
    const auto outcome = std::make_shared<Result<>>();
    auto operation = std::make_shared<KXOperation>("erase",
        [=, picture = state(), marks = marking->mask()->state()->pixels,
            stop = m_loadStop.get_token()](KXOperation&) {
            Result<PictureFile> erased = pictureWithout(marks, picture, stop);
            if (!erased)
                *outcome = Failure{erased.error()};
            else if (!path.isEmpty() && !writeTexture(erased->pixels, path))
                *outcome = Failure{localized("The result can't be written to the disk.")};
            else {
                layer->textureName = QFileInfo(path).fileName();
                layer->source = Source::fromFile(std::move(*erased));
            }
        });
    operation->completionBlock = m_guard([=, this](KXOperation&) {
        if (!*outcome && outcome->error().text == renderWasCancelled)
            return completion(nullptr);
        if (!*outcome)
            return failure(localized("The marked objects can't be erased."), outcome->error().text);
        const auto above = std::find(m_layers.begin(), m_layers.end(), marking);
        completion(insertLayer(std::make_shared<KXLayer>(layer), int(above - m_layers.begin())));
    });
    m_loads.addOperation(std::move(operation));
}
