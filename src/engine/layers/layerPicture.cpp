#include "layers/KXLayer.h"

#include "effects/KXDCPHelper.h"
#include "files/KXFileManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXImageEffectID.h"
#include "layers/LayerOwner.h"
#include "layers/filters.h"
#include "layers/reducedPicture.h"
#include "operations/KXOperationQueue.h"
#include "picturefiles/KXExifInfo.h"
#include "picturefiles/Source.h"
#include "picturefiles/TextureCache.h"
#include "time/threads.h"

#include <QFile>
#include <QFileInfo>
#include <QUrl>

// The picture of an image layer.

void KXLayer::setSource(const std::shared_ptr<const Source>& source)
{
    if (source == m_state.source)
        return;
    PictureChange change(owner(), PictureChange::Step{"Image"});
    const PictureInfo former = pictureInfo();
    assign(change, &LayerState::source, source,
        source ? KXLayerDidAddTextureNotification : KXLayerDidDeleteTextureNotification);
    if (!source)
        return;
    if (m_state.textureName.isEmpty())
        post(change, kKXLayerDidConfigureWithImageNotification);
    setIsAdjustmentLayer(false);
    adaptFilters(change, former);
    developLayer(); // there from the beginning, so that no step of the history lacks it
}

void KXLayer::deleteTexture()
{
    PictureChange change(owner(), PictureChange::Step{"Image: Delete"});
    assign(change, &LayerState::textureName, QString());
    setSource(nullptr);
}

void KXLayer::setHistoryTextureName(const QString& name)
{
    if (name.isEmpty())
        return deleteTexture();
    const auto copies = copiedFiles();
    if (!copies || name == m_state.textureName || !KXFileManager::isPlainName(name))
        return;
    if (const auto source = Source::open(copies->folder() + '/' + name))
        setTexture(*source, name, false);
}

void KXLayer::setTexture(
    const std::shared_ptr<const Source>& source, const QString& name, bool isUpright)
{
    PictureChange change(owner(), PictureChange::Step{"Image"});
    assign(change, &LayerState::textureName, name);
    assign(change, &LayerState::isTextureUpright, isUpright);
    setSource(source);
}

namespace {

struct ReadTexture {
    std::shared_ptr<const Source> source; // null: see the error
    QString name; // of the copy in the history
    int error = 0; // 1 unreadable, 2 too small, 3 no room for the copy
};

}

// From the copy, since the user may move or delete the original; without a history there is none.
static ReadTexture readTexture(const QString& original, const QString& copy)
{
    const QFileInfo file(original);
    // A device may never end and would fill the disk.
    if (!copy.isEmpty() && !(file.isFile() && QFile::copy(original, copy)))
        return {nullptr, {}, file.isFile() && file.isReadable() ? 3 : 1};
    const auto source = Source::open(copy.isEmpty() ? original : copy);
    const QSize size = source ? (*source)->info().size : QSize();
    if (size.width() >= 50 && size.height() >= 50)
        return {*source, QFileInfo(copy).fileName(), 0};
    if (!copy.isEmpty())
        QFile::remove(copy);
    return {nullptr, {}, source ? 2 : 1};
}

void KXLayer::setTextureFromURL(const QUrl& url, bool applyOriginalOrientation,
    std::function<void(bool ok, int errorCode)> completion)
{
    const QString original = url.toLocalFile();
    const auto copies = copiedFiles();
    const QString copy = copies ? copies->newPath(QFileInfo(original).suffix()) : QString();
    performBackgroundBlock([=] { return readTexture(original, copy); },
        [=, self = weak_from_this()](const ReadTexture& texture) {
            const Ref layer = self.lock();
            if (layer && texture.source) {
                PictureChange change(layer->owner(), PictureChange::Step{"Image"});
                layer->setTexture(texture.source, texture.name, applyOriginalOrientation);
                layer->setAffineTransform(applyOriginalOrientation && layer->owner()
                        ? std::optional(layer->placedTransform())
                        : std::nullopt);
            }
            if (completion)
                completion(texture.source != nullptr, texture.error);
        });
}

std::shared_ptr<KXCancelable> KXLayer::imageLayerPreviewFitToSize(
    QSizeF size, std::function<void(std::shared_ptr<KXImage>)> completion) const
{
    static KXOperationQueue queue("layerPreviews", 1, QThread::LowPriority);
    const auto image = std::make_shared<KXImage::Ref>();
    const auto operation = std::make_shared<KXOperation>(
        "layerPreview", [image, size, source = m_state.source](KXOperation&) {
            if (source)
                *image = reducedPicture(*source, size);
        });
    operation->completionBlock = [image, completion](KXOperation& finished) {
        completion(finished.isCancelled() ? nullptr : *image);
    };
    queue.addOperation(operation);
    return operation;
}

// Whether the values of filters mean the same for both pictures.
static bool isSameKind(const PictureInfo& a, const PictureInfo& b)
{
    return !a.isRaw && !b.isRaw && a.isMerged == b.isMerged && a.isToneMapped == b.isToneMapped;
}

// The parameters of filters depend on the kind of picture.
void KXLayer::adaptFilters(PictureChange& change, const PictureInfo& former)
{
    const PictureInfo& info = pictureInfo();
    if (m_subLayers.empty() || isSameKind(info, former))
        return;
    Refs filters;
    for (const Ref& filter : m_subLayers) {
        const Ref adapted
            = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
                filter->identifier(), shared_from_this());
        filters.push_back(adapted ? adapted : filter);
        if (!adapted) // a filter of a later version of the program
            continue;
        adapted->copyProcessorFromLayer(filter);
        adapted->copyParamsFromLayer(filter);
        adapted->setHidden(filter->isHidden());
    }
    setSubLayers(change, filters);
    postSubLayers(change);
}

bool KXLayer::isRaw() const { return pictureInfo().isRaw; }

std::shared_ptr<KXEffectParameter> KXLayer::cameraProfile() const
{
    const auto development = effectWithPresetId(KXImageEffectID::developCommon());
    return development ? development->parameterWithIdentifier("Texture") : nullptr;
}

bool KXLayer::hasVeltrixDefaultDCP() const
{
    const auto profile = cameraProfile();
    return !profile || profile->optionalDataType() == DataType::None;
}

// With the camera profile that the user has chosen for this camera.
KXLayer::Ref KXLayer::makeDevelopLayer()
{
    const Ref layer
        = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
            developmentFilter().identifier, shared_from_this());
    const PictureInfo& info = pictureInfo();
    if (!info.isRaw)
        return layer;
    const QVariantMap profile
        = KXDCPHelper::defaultDcpInfoForCameraName(info.cameraMaker, info.cameraModel);
    if (!profile.isEmpty())
        layer->cameraProfile()->setOptionalData(profile, DataType::NamedFile);
    return layer;
}

void KXLayer::keepOpenedLens()
{
    const Ref development = developLayer();
    if (!development)
        return;
    QMap<QString, double> values;
    for (const auto& parameter : development->effects().front()->parameters())
        if (parameter->hasChanges())
            values[parameter->identifier()] = parameter->value();
    PictureChange change(owner());
    assign(change, &LayerState::openedLens, values);
}

KXLayer::Ref KXLayer::openedDevelopment()
{
    const Ref development = makeDevelopLayer();
    development->effects().front()->setValues(m_state.openedLens, {});
    return development;
}

std::optional<HWNCropDescription> KXLayer::cropDescription() const
{
    return owner() ? owner()->cropDescription() : std::nullopt;
}

std::shared_ptr<const KXExifInfo> KXLayer::exifInfo() const
{
    return m_state.source
        ? std::make_shared<const KXExifInfo>(m_state.source->info(), m_state.textureName)
        : nullptr;
}

QSizeF KXLayer::imageSize() const
{
    return m_state.source ? QSizeF(m_state.source->info().size) : QSizeF(0, 0);
}
