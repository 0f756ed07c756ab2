#include "layers/maskClipboard.h"

#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "layers/LayerOwner.h"
#include "picturefiles/MaskFile.h"
#include "pictures/KXImage.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

static const QString maskType = "application/x-lyrafen-mask";
// Density, feather, and the orientation in which its picture was seen.
static const QString valuesType = "application/x-lyrafen-mask-values";

static int orientationOfPicture(const KXLayer& layer)
{
    return layer.owner() ? layer.owner()->orientation() : 1;
}

namespace {

// Becomes a file only when another program asks for it, because that takes a while.
class CopiedMask : public QMimeData {
public:
    explicit CopiedMask(const KXLayer& layer)
        : pixels(layer.mask()->state()->pixels)
    {
        if (layer.owner())
            picture = layer.owner()->whileItLives();
        setData(valuesType,
            QByteArray::number(layer.mask()->density()) + ' '
                + QByteArray::number(layer.mask()->feather()) + ' '
                + QByteArray::number(orientationOfPicture(layer)));
    }
    QStringList formats() const override { return {maskType, valuesType}; }

    const MaskPixels pixels;
    std::weak_ptr<LayerOwner> picture;

protected:
    QVariant retrieveData(const QString& type, QMetaType) const override
    {
        return type == maskType ? maskData(pixels).value_or(QByteArray())
                                : QMimeData::retrieveData(type, QMetaType::fromType<QByteArray>());
    }
};

} // namespace

void copyMask(const KXLayer& layer)
{
    if (layer.hasMask())
        QGuiApplication::clipboard()->setMimeData(new CopiedMask(layer));
}

bool canPasteMask()
{
    const QMimeData* content = QGuiApplication::clipboard()->mimeData();
    return content && content->hasFormat(maskType);
}

static Result<MaskPixels> pixelsOf(const QMimeData& content)
{
    if (const auto* mask = dynamic_cast<const CopiedMask*>(&content))
        return mask->pixels;
    return maskFromData(content.data(maskType));
}

// Within one picture it covers the same things, however that was turned since.
static bool isFromPictureOf(const KXLayer& layer, const QMimeData& content)
{
    const auto* mask = dynamic_cast<const CopiedMask*>(&content);
    return mask && mask->picture.lock().get() == layer.owner();
}

// From one picture to another, where it lies as it was seen.
static MaskPixels turned(const MaskPixels& pixels, int fromOrientation, int toOrientation)
{
    if (fromOrientation == toOrientation)
        return pixels;
    const int wayBack = toOrientation == 6 ? 8 : toOrientation == 8 ? 6 : toOrientation;
    const KXImage stored(pixels.plane(), ColorProfile::working());
    const auto seen = stored.imageByApplyingOrientation(fromOrientation);
    return MaskPixels::fromPlane(seen->imageByApplyingOrientation(wayBack)->pixels());
}

void pasteMask(KXLayer& layer)
{
    if (!canPasteMask())
        return;
    const QMimeData& content = *QGuiApplication::clipboard()->mimeData();
    const auto pixels = pixelsOf(content);
    if (!pixels)
        return;
    MaskState state = *layer.mask()->state();
    const auto values = content.data(valuesType).split(' ');
    state.pixels = isFromPictureOf(layer, content)
        ? *pixels
        : turned(*pixels, values.value(2).toInt(), orientationOfPicture(layer));
    const auto pasted = std::make_shared<KXMask>(state);
    if (values.size() > 1) {
        pasted->setDensity(values[0].toDouble());
        pasted->setFeather(values[1].toDouble());
    }
    PictureChange change(layer.owner(),
        PictureChange::Step{"Mask: Paste", {}, {.kind = kKXLayerMaskDidChangeNotification}});
    layer.applyMask(pasted);
}
