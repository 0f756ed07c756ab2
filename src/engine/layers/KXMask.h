#pragma once

#include "layers/MaskPreview.h"
#include "notifications/Notice.h"

#include <QPolygonF>

#include <functional>

class BrushStroke;
class KXLayer;
class LayerOwner;
class MaskGradient;
class PictureChange;

// True when pixels appear or vanish or the whole mask is replaced, false for dabs and values.
inline constexpr Notice<bool> kKXLayerMaskDidChangeNotification{
    "kKXLayerMaskDidChangeNotification"};
inline constexpr char kKXLayerMaskDidInvert[] = "kKXLayerMaskDidInvert";

// How much of a layer shows at each place. Strokes and gradients are drawn on the mask of a layer;
// a mask without one is a copy, to be kept or handed to applyMask.
class KXMask : public std::enable_shared_from_this<KXMask> {
public:
    // A patch of what the canvas shows. Region and size are as they were set. The changed rectangle
    // counts in pixels of that size, origin bottom left, and the image covers just this rectangle.
    using Patch = std::function<void(
        std::shared_ptr<KXImage> image, QSizeF size, QRectF region, QRectF changed)>;

    explicit KXMask(const MaskState& state = {}, KXLayer* layer = nullptr);
    KXMask(std::shared_ptr<const MaskState> state, KXLayer* layer); // keeps that very object
    ~KXMask();
    void leaveLayer() { m_layer = nullptr; } // when the layer ends

    std::shared_ptr<const MaskState> state() const { return m_state; }
    void restore(const std::shared_ptr<const MaskState>& state); // a step of the history
    // Takes over a copy, fitted to the picture; null leaves a new mask.
    void apply(const std::shared_ptr<const KXMask>& mask);
    void setEnabled(bool enabled); // the layer tells about it

    std::shared_ptr<KXImage> buffer() const; // null without pixels
    bool hasPixels() const { return m_state->pixels.exist(); }
    bool paintingStarted() const { return m_state->paintingStarted; }
    bool isSameAs(const KXMask& mask) const;

    double density() const { return m_state->density; } // how far dark areas let through, 0 to 100
    void setDensity(double density);
    double feather() const { return m_state->feather; } // 0 to 1000 pixels of blur at full size
    void setFeather(double feather);

    void fillWith(double value);
    void fillMask() { fillWith(1); }
    void invertMask();
    void clearMask();

    // Painting. Opacity and softness are 0 to 100, points and radius relative to the canvas. A
    // stroke stays open until the next one begins.
    bool eraseMode() const { return m_paintsTowards == 0; }
    void setEraseMode(bool erase) { m_paintsTowards = erase ? 0 : 1; }
    void setBrushMode(int mode); // dodge and burn: 0 burn, 1 dodge, 2 back to the start
    void beginStrokeUpdatePreview(bool lowRes);
    void updateAtRelativePoint(
        QPointF point, double relativeBrushRadius, double opacity, double softness);
    void endStroke();
    void cancelStroke();
    bool strokeInProgress() const { return m_stroke != nullptr; }

    // What the canvas shows meanwhile: a region of the cropped picture in that many pixels. Each
    // dab brings patches, in order; nothing comes after a callback is null.
    void setRoi(QRectF rect) { m_shown.region = rect; }
    void setSize(QSizeF size) { m_shown.size = size; }
    void setUpdatePreviewCallback(Patch callback); // the first patch has all of an open stroke

    // A gradient takes the place of the one before of its kind until that is applied, in one step
    // of the history unless something else changes between. The height is half the transition,
    // relative to the canvas, and the rotation clockwise from up.
    void generateGradientWithBlend(double height, QPointF point, double rotation, bool subtract);
    void generateRadialGradientWithPoint(QPointF point, double rotation, double innerRadius,
        double outerRadius, double aspectRatio, bool invert);
    bool hasOpenGradient() const { return m_state->gradient != nullptr; }
    std::shared_ptr<const OpenGradient> openGradient() const { return m_state->gradient; }
    void applyGradient(); // the next one comes over it
    void finishDrawing();

    // Calls back with a new mask; this one stays. The path is measured from the top left.
    void generatePolygon(const QPolygonF& path, QSizeF imageSize, QRectF polygonRect,
        const std::function<bool(std::shared_ptr<KXMask>)>& callback) const;
    std::shared_ptr<KXMask> unionMask(const std::shared_ptr<const KXMask>& mask) const;

    void saveMask() { finishDrawing(); }
    void updateMask(); // posts the change once more

private:
    enum class News { Values, WholeMask };

    LayerOwner* owner() const; // null while nobody holds the layer
    QSize canvasSize() const;
    QString joinKey(const QString& name) const;
    void change(const QString& stepName, MaskState state, News news = News::Values,
        const QString& joinKey = {});
    void assign(PictureChange& change, MaskState state, News news);
    MaskState dropDrawing(); // ends the stroke, and answers the state without an open gradient
    void showGradient(const MaskGradient& gradient, bool subtract, const char* stepName,
        const decltype(OpenGradient::shape)& shape);
    QPointF pixelAt(QPointF relativePoint) const; // from the top left

    PictureState frame() const; // canvas and crop
    void showPatches(QRect touched);
    void renderPatch();

    KXLayer* m_layer; // the layer with this mask, or null
    std::shared_ptr<const MaskState> m_state;
    double m_paintsTowards = 1;
    std::unique_ptr<BrushStroke> m_stroke;
    std::shared_ptr<const MaskState> m_beforeStroke;

    ShownRegion m_shown;
    Patch m_picturePatch;
    int m_patchSeries = 0; // counts callbacks for the picture
    bool m_isLowRes = false;
    bool m_isRendering = false; // a patch of the picture
    QRect m_unshown; // pixels of the mask that have changed since that patch began
    QRect m_strokeArea; // and since the stroke began
};
