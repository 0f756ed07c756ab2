#pragma once

#include "layers/PictureState.h"

#include <QColor>
#include <QPolygonF>

#include <functional>

class KXImage;
class KXLayer;

inline constexpr char kKXLayerMaskDidChangeNotification[] = "kKXLayerMaskDidChangeNotification";
inline constexpr char kKXLayerMaskDidInvert[] = "kKXLayerMaskDidInvert";
// In the user info when pixels appear or vanish or the whole mask is replaced, not for dabs.
inline constexpr char kKXLayerMaskPaintingStarted[] = "kKXLayerMaskPaintingStarted";

// How much of a layer shows at each place. Strokes and gradients are drawn on the mask of a layer;
// a mask without one is a copy, to be kept or handed to applyMask.
class KXMask : public std::enable_shared_from_this<KXMask> {
public:
    // A patch of a render: region and size as asked for, changed in pixels of the image, empty for
    // all of it.
    using Patch = std::function<void(
        std::shared_ptr<KXImage> image, QSizeF size, QRectF region, QRectF changed)>;

    explicit KXMask(MaskState state = {}, KXLayer* layer = nullptr);

    std::shared_ptr<const MaskState> state() const; // with an open gradient in its pixels
    void restore(std::shared_ptr<const MaskState> state); // ends strokes; posts when it differs

    std::shared_ptr<KXImage> buffer() const; // null without pixels
    bool hasPixels() const;
    bool paintingStarted() const;

    double density() const; // 0 to 100: how far the layer shows through dark areas
    void setDensity(double density);
    double feather() const; // 0 to 1000 pixels of blur at full size
    void setFeather(double feather);

    void fillMask();
    void invertMask();
    void clearMaskWithNextDelete(bool deleteFollows);
    void updateMaskDeleted(bool deleted);

    // Painting. Opacity and softness are 0 to 100, points and radius relative to the canvas.
    void createBrushController();
    bool eraseMode() const;
    void setEraseMode(bool erase);
    void setBrushMode(int mode); // of dodge and burn: 0 burn, 1 dodge, 2 back to the start
    void beginStrokeUpdatePreview(bool lowRes);
    void updateAtRelativePoint(
        QPointF point, double relativeBrushRadius, double opacity, double softness);
    void endStroke();
    void cancelStroke();
    bool strokeInProgress() const;
    void applyFeatherAndDensity();

    // What the canvas shows meanwhile.
    void setRoi(QRectF rect);
    void setSize(QSizeF size);
    void setUpdatePreviewCallback(Patch callback);
    void setUpdateMaskPreviewCallback(Patch callback);
    void setUpdateLowResMaskPreviewCallback(Patch callback);

    // Gradients lie open over the pixels until they are applied.
    void generateGradientWithBlend(
        double height, QPointF point, double rotation, bool applyToPreview, bool subtract);
    void generateRadialGradientWithPoint(QPointF point, double rotation, double innerRadius,
        double outerRadius, double aspectRatio, bool invert, bool applyToPreview);
    void applyGradient();
    void finishDrawing();

    // Calls back with a new mask; this one stays. The path is measured from the top left.
    void generatePolygon(const QPolygonF& path, QSizeF imageSize, QRectF polygonRect,
        const std::function<bool(std::shared_ptr<KXMask>)>& callback) const;
    std::shared_ptr<KXMask> unionMask(const std::shared_ptr<KXMask>& mask) const;

    void saveMask();
    void updateMask();

private:
    KXLayer* const m_layer; // that holds it
    MaskState m_state;
};
