#include "batch/ItemWork.h"

#include "document/firstFilters.h"
#include "document/uprightRender.h"
#include "export/KXExportHelper.h"
#include "files/KXFileManager.h"
#include "looks/KXPresetService.h"
#include "picturefiles/KXImageUtils.h"
#include "processor/KXPresetHelpers.h"
#include "rendering/RenderCache.h"
#include "time/threads.h"

#include <QFileInfo>

static constexpr size_t bytesOfSmallPictures = 128 << 20;

ItemWork::ItemWork(BatchItem work, std::shared_ptr<const BatchOrder> order)
    : item(std::move(work))
    , m_order(std::move(order))
    , m_mergeSettings(m_order->settings.mergeSettings(int(item.urls.size()), m_order->mapsTone))
    , m_cache(std::make_shared<RenderCache>(bytesOfSmallPictures))
{
}

void ItemWork::cancel()
{
    m_processor->cancelImageReader();
    m_stop.request_stop();
}

void ItemWork::start(Answer answer)
{
    m_answer = std::move(answer);
    const QString folder = QFileInfo(item.newPath).path();
    performBackgroundBlock([=] { return KXFileManager::createDirectoryAtPath(folder); },
        [self = shared_from_this()](const Result<>& folderIsThere) {
            folderIsThere ? self->load() : self->m_answer(folderIsThere);
        });
}

void ItemWork::load()
{
    if (m_stop.stop_requested()) // before there was a load to cancel
        return m_answer(Failure{renderWasCancelled});
    m_processor->setNotify(false);
    m_processor->setExportMode(true);
    m_processor->setHdrSettings(std::make_shared<KXHDRSettings>(m_mergeSettings));
    m_processor->loadImageFromURLs(
        item.urls, false, [self = shared_from_this()](const auto&, const auto&) {
            if (!self->m_processor->isLoaded())
                return self->m_answer(Failure{self->m_processor->loadFailure()});
            self->applyLook();
            self->previewIsReady ? self->renderPreview() : self->render();
        });
}

void ItemWork::applyLook()
{
    const BatchSettings& settings = m_order->settings;
    giveFirstFilters(m_processor, m_mergeSettings, int(item.urls.size()));
    if (const auto look = KXPresetService::extractPresetWithUUID(settings.presetUUID)) {
        const auto layer = m_processor->activeLayer();
        KXPresetHelpers::installBatchLayersCreatedWithPreset(look, layer);
        layer->setEffectsAmount(settings.presetAmount);
    }
    // Above all others, as in an export.
    m_processor->createSharpenLayerWithLevel(
        settings.sharpeningLevel, int(m_processor->layers().size()));
}

void ItemWork::renderPreview()
{
    const QSizeF size
        = m_processor->uprightImageSize().scaled(previewSide, previewSide, Qt::KeepAspectRatio);
    renderUpright(m_processor, size,
        {.colorSpace = 1,
            .depth = 8,
            .cache = m_cache,
            .lane = RenderLane::Background,
            .stop = m_stop.get_token()},
        [self = shared_from_this()](const Result<KXImage::Ref>& preview) {
            if (preview)
                self->previewIsReady(*preview);
            self->render();
        });
}

QSize ItemWork::newSize() const
{
    const KXBatchOptions& options = m_order->options;
    const QSizeF sizes[]
        = {{}, QSizeF(0, options.longEdge), QSizeF(0, options.shortEdge), options.dimensions};
    return KXExportHelper::imageSizeFromOriginalSize(m_processor->uprightImageSize(),
        sizes[options.sizeToFitType], options.sizeToFitType, options.doNotEnlarge);
}

void ItemWork::render()
{
    const KXBatchOptions& options = m_order->options;
    renderUpright(m_processor, newSize(),
        {.colorSpace = KXExportHelper::colorSpaceForOptionsViewIndex(options.colorSpaceType),
            .depth = options.depth,
            .cache = m_cache,
            .lane = RenderLane::Background,
            .stop = m_stop.get_token()},
        [self = shared_from_this()](const Result<KXImage::Ref>& image) {
            image ? self->write(*image) : self->m_answer(image.error());
        });
}

void ItemWork::write(const KXImage::Ref& image)
{
    const auto save = [=, self = shared_from_this()] {
        return KXExportHelper::saveImage(image, self->item.newPath, self->m_order->options.saveType,
            self->properties(), self->item.source().toLocalFile(), self->m_stop.get_token());
    };
    performBackgroundBlock(
        save, [self = shared_from_this()](const Result<>& written) { self->m_answer(written); });
}

// On a worker.
QVariantMap ItemWork::properties() const
{
    const KXBatchOptions& options = m_order->options;
    QVariantMap properties = KXImageUtils::imagePropertiesAtPath(item.source().toLocalFile());
    QVariantMap tiff = properties["{TIFF}"].toMap();
    tiff["Compression"] = options.tiffCompression;
    tiff["XResolution"] = tiff["YResolution"] = m_order->settings.resolution;
    tiff["ResolutionUnit"] = 2; // inches
    properties["{TIFF}"] = tiff;
    properties["DPIWidth"] = properties["DPIHeight"] = m_order->settings.resolution;
    properties["Quality"] = options.compressionQuality;
    properties["Depth"] = options.depth;
    return properties;
}
