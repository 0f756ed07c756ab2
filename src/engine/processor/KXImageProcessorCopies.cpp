#include "processor/KXImageProcessor.h"

// Its layers have the same order, index paths and IDs.
KXImageProcessor::Processor KXImageProcessor::makeCopy(const PictureState& picture) const
{
    const auto copy = std::make_shared<KXImageProcessor>();
    copy->m_notifies = false;
    copy->m_isCopy = true;
    copy->m_loadedImageState = m_loadedImageState.load();
    copy->m_exifInfo = m_exifInfo;
    copy->m_path = m_path;
    copy->m_canvasSize = picture.canvasSize;
    copy->m_orientation = picture.orientation;
    copy->m_crop = picture.crop;
    copy->m_photograph = picture.photograph;
    for (const LayerState::Ref& layer : picture.layers) {
        copy->m_layers.push_back(std::make_shared<KXLayer>(layer));
        copy->m_layers.back()->setOwner(copy.get());
    }
    copy->m_layerCount = copy->m_layers.size();
    if (!copy->m_layers.empty())
        copy->m_activeLayer = copy->m_layers[picture.activeLayer];
    return copy;
}

KXImageProcessor::Processor KXImageProcessor::makeWorkingCopy(const KXImage& image) const
{
    PictureFile file;
    file.pixels = image.pixels();
    file.profile = image.colorSpace();
    file.info.size = QSize(file.pixels.cols, file.pixels.rows);
    file.info.orientation = m_orientation;
    file.info.showsScene = showScene(snapshot()->layers);
    PictureState picture;
    picture.orientation = m_orientation;
    picture.canvasSize = file.info.size;
    picture.crop = m_crop;
    picture.layers
        = {makeLayer(initialLayer()->name(), Source::fromFile(std::move(file)))->snapshot()};

    const Processor copy = makeCopy(picture);
    copy->m_path.clear(); // the file holds another picture
    copy->m_loadedImageState = LoadState::Final;
    copy->m_isCopy = false;
    copy->m_notifies = true;
    return copy;
}

void KXImageProcessor::obtainProcessorWithRasterizedImage(
    std::function<void(const Result<Processor>&)> completion)
{
    render({.appliesCrop = false, .depth = 16, .needsFullPictures = true},
        [this, completion](const RenderAnswer& answer) {
            completion(answer.image ? Result<Processor>(makeWorkingCopy(*answer.image))
                                    : Failure{answer.reason});
        });
}
