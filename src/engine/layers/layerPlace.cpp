#include "layers/KXLayer.h"

#include "crop/upright.h"
#include "layers/LayerOwner.h"
#include "picturefiles/Source.h"

// Where the picture of an image layer lies in the whole picture.

QTransform KXLayer::affineTransform() const
{
    if (m_state.affineTransform)
        return *m_state.affineTransform;
    const QSizeF size = imageSize(), canvas = owner() ? owner()->canvasSize() : size;
    return size.isEmpty() || canvas.isEmpty()
        ? QTransform()
        : QTransform::fromScale(canvas.width() / size.width(), canvas.height() / size.height());
}

void KXLayer::setAffineTransform(std::optional<QTransform> transform)
{
    PictureChange change(owner(), step("Transform", kKXLayerDidChangeTransformNotification, true));
    assign(change, &LayerState::affineTransform, transform, kKXLayerDidChangeTransformNotification);
}

void KXLayer::setTextureScaleMode(int mode, bool adjustTransform, bool applyOriginalOrientation)
{
    PictureChange change(owner(), step("Image Mapping", kKXLayerDidChangeTransformNotification));
    assign(change, &LayerState::textureScaleMode, std::clamp(mode, 1, 3));
    if (applyOriginalOrientation)
        assign(change, &LayerState::isTextureUpright, true);
    if (adjustTransform && m_state.source && owner())
        setAffineTransform(placedTransform());
    post(change, kKXLayerDidChangeScaleTextureNotification);
}

// Exposures and repaired places lie as the photograph does, others cover what is seen.
void KXLayer::resetAffineTransform()
{
    PictureChange change(owner(), step("Transform: Reset", kKXLayerDidChangeTransformNotification));
    const bool liesAsPhotograph
        = !m_state.isTextureUpright && owner() && imageSize() == owner()->canvasSize();
    setTextureScaleMode(1, !liesAsPhotograph);
    if (liesAsPhotograph)
        setAffineTransform({});
}

QTransform KXLayer::uprightTurn() const
{
    return uprightTransform(
        orientationOf(m_state, owner() ? owner()->orientation() : pictureInfo().orientation));
}

// Into the cropped picture as the scale mode says.
QTransform KXLayer::placedTransform() const
{
    QRectF visible({}, owner()->canvasSize());
    double rotation = 0;
    if (const auto crop = owner()->cropDescription(); crop && !crop->isIdentity()) {
        visible = crop->cropRect();
        rotation = crop->rotation();
    }

    const QTransform turn = uprightTurn() * uprightTransform(owner()->orientation()).inverted();
    const QSizeF size = imageSize();
    const QSizeF turned = turn.mapRect(QRectF({}, size)).size();
    double x = visible.width() / turned.width(), y = visible.height() / turned.height();
    if (m_state.textureScaleMode != 2)
        x = y = m_state.textureScaleMode == 1 ? std::max(x, y) : std::min(x, y);
    return QTransform::fromTranslate(-size.width() / 2, -size.height() / 2) * turn
        * QTransform::fromScale(x, y) * QTransform().rotateRadians(rotation)
        * QTransform::fromTranslate(visible.center().x(), visible.center().y());
}
