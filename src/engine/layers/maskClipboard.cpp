#include "layers/maskClipboard.h"

#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "picturefiles/MaskFile.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

static const QString maskType = "application/x-lyrafen-mask";
static const QString valuesType = "application/x-lyrafen-mask-values"; // density and feather

namespace {

// Becomes a file only when another program asks for it, because that takes a while.
class CopiedMask : public QMimeData {
public:
    explicit CopiedMask(const KXMask& mask)
        : pixels(mask.state()->pixels)
    {
        setData(valuesType,
            QByteArray::number(mask.density()) + ' ' + QByteArray::number(mask.feather()));
    }
    QStringList formats() const override { return {maskType, valuesType}; }

    const MaskPixels pixels;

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
        QGuiApplication::clipboard()->setMimeData(new CopiedMask(*layer.mask()));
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

void pasteMask(KXLayer& layer)
{
    if (!canPasteMask())
        return;
    const QMimeData& content = *QGuiApplication::clipboard()->mimeData();
    const auto pixels = pixelsOf(content);
    if (!pixels)
        return;
    MaskState state = *layer.mask()->state();
    state.pixels = *pixels;
    const auto pasted = std::make_shared<KXMask>(state);
    if (const auto values = content.data(valuesType).split(' '); values.size() == 2) {
        pasted->setDensity(values[0].toDouble());
        pasted->setFeather(values[1].toDouble());
    }
    PictureChange change(layer.owner(),
        PictureChange::Step{"Mask: Paste", {}, {.kind = kKXLayerMaskDidChangeNotification}});
    layer.applyMask(pasted);
}
