#include "layers/maskClipboard.h"

#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "layers/MaskFile.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

static const QString maskType = "application/x-lyrafen-mask";

void copyMask(const KXLayer& layer)
{
    if (!layer.hasMask())
        return;
    const Result<QByteArray> data = maskData(layer.mask()->state()->pixels);
    if (!data)
        return;
    auto* content = new QMimeData;
    content->setData(maskType, *data);
    QGuiApplication::clipboard()->setMimeData(content);
}

bool canPasteMask()
{
    const QMimeData* content = QGuiApplication::clipboard()->mimeData();
    return content && content->hasFormat(maskType);
}

void pasteMask(KXLayer& layer)
{
    if (!canPasteMask())
        return;
    const auto pixels = maskFromData(QGuiApplication::clipboard()->mimeData()->data(maskType));
    if (!pixels)
        return;
    MaskState state = *layer.mask()->state();
    state.pixels = *pixels;
    PictureChange change(layer.owner(),
        PictureChange::Step{"Mask: Paste", {}, {.kind = kKXLayerMaskDidChangeNotification}});
    layer.applyMask(std::make_shared<KXMask>(state));
}
