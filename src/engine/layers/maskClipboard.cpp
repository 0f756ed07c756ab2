#include "layers/maskClipboard.h"

#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "picturefiles/MaskFile.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

static const QString maskType = "application/x-lyrafen-mask";

namespace {

// Becomes a file only when another program asks for it, because that takes a while.
class CopiedMask : public QMimeData {
public:
    explicit CopiedMask(MaskPixels copied)
        : pixels(std::move(copied))
    {
    }
    QStringList formats() const override { return {maskType}; }

    const MaskPixels pixels;

protected:
    QVariant retrieveData(const QString& type, QMetaType) const override
    {
        return type == maskType ? maskData(pixels).value_or(QByteArray()) : QVariant();
    }
};

} // namespace

void copyMask(const KXLayer& layer)
{
    if (layer.hasMask())
        QGuiApplication::clipboard()->setMimeData(new CopiedMask(layer.mask()->state()->pixels));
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
    const auto pixels = pixelsOf(*QGuiApplication::clipboard()->mimeData());
    if (!pixels)
        return;
    MaskState state = *layer.mask()->state();
    state.pixels = *pixels;
    PictureChange change(layer.owner(),
        PictureChange::Step{"Mask: Paste", {}, {.kind = kKXLayerMaskDidChangeNotification}});
    layer.applyMask(std::make_shared<KXMask>(state));
}
