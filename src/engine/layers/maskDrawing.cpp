#include "layers/BrushStroke.h"
#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "layers/MaskGradient.h"
#include "resources/KXSLocalization.h"

// How strokes and gradients come into a mask.

QPointF KXMask::pixelAt(QPointF relativePoint) const
{
    const QSize size = canvasSize();
    return {relativePoint.x() * size.width(), (1 - relativePoint.y()) * size.height()};
}

void KXMask::setBrushMode(int mode)
{
    // The masks of dodge and burn rest at a half.
    m_paintsTowards = mode == 0 ? 1 : mode == 1 ? 0 : 0.5;
}

void KXMask::beginStrokeUpdatePreview(bool lowRes)
{
    finishDrawing();
    m_isLowRes = lowRes;
    if (canvasSize().isEmpty())
        return;

    const QString layerName = m_layer ? m_layer->name() : QString();
    const QString stepName = localized("%1: Brush Stroke").arg(layerName);
    PictureChange change(owner(), PictureChange::Step{stepName, {}, {}, false});
    change.begin();

    // What is painted appears on a blank mask, what is erased vanishes from a full one.
    const MaskPixels start
        = hasPixels() ? m_state->pixels : MaskPixels(canvasSize(), 1 - m_paintsTowards);
    m_stroke = std::make_unique<BrushStroke>(start, m_paintsTowards);
    m_beforeStroke = m_state;
    m_strokeArea = {};
    MaskState state = *m_state;
    state.paintingStarted = true;
    m_state = std::make_shared<const MaskState>(std::move(state));
}

void KXMask::updateAtRelativePoint(
    QPointF point, double relativeBrushRadius, double opacity, double softness)
{
    const auto dab
        = dabAtRelativePoint(point, relativeBrushRadius, opacity, softness, canvasSize());
    if (!m_stroke || !dab)
        return;

    MaskState state = *m_state;
    const bool isNew = !state.pixels.exist();
    if (isNew)
        state.pixels = m_stroke->start();
    const QRect touched = m_stroke->add(*dab, state.pixels);
    if (touched.isEmpty())
        return;
    change({}, state);
    showPatches(isNew ? state.pixels.rect() : touched);
}

void KXMask::endStroke()
{
    m_stroke.reset();
    m_strokeArea = {};
}

void KXMask::cancelStroke()
{
    if (!std::exchange(m_stroke, nullptr))
        return;
    MaskState state = *m_state; // density and feather may have changed since
    state.pixels = m_beforeStroke->pixels;
    state.paintingStarted = m_beforeStroke->paintingStarted;
    change({}, state);
}

void KXMask::generateGradientWithBlend(double height, QPointF point, double rotation, bool subtract)
{
    if (std::isfinite(height + point.x() + point.y() + rotation))
        showGradient(MaskGradient::linear(pixelAt(point), height * canvasSize().height(), rotation),
            subtract, "Gradient Mask: Apply", LinearGradient{height, point, rotation, subtract});
}

void KXMask::generateRadialGradientWithPoint(QPointF point, double rotation, double innerRadius,
    double outerRadius, double aspectRatio, bool invert)
{
    const double numbers = point.x() + point.y() + rotation + innerRadius + outerRadius;
    if (!std::isfinite(numbers + aspectRatio) || aspectRatio <= 0)
        return;
    const QSize size = canvasSize();
    const double side = std::min(size.width(), size.height());
    const MaskGradient gradient = MaskGradient::radial(
        pixelAt(point), rotation, innerRadius * side, outerRadius * side, aspectRatio);
    showGradient(invert ? gradient.inverted() : gradient, false, "Radial Mask: Apply",
        RadialGradient{point, rotation, innerRadius, outerRadius, aspectRatio, invert});
}

static MaskPixels drawn(const MaskGradient& gradient, MaskPixels pixels, bool subtract)
{
    pixels.change(pixels.rect(), [&](QPoint origin, cv::Mat& part) {
        const cv::Mat values = gradient.values({origin, QSize(part.cols, part.rows)});
        if (subtract)
            cv::subtract(part, values, part);
        else
            cv::max(part, values, part);
    });
    return pixels;
}

void KXMask::showGradient(const MaskGradient& gradient, bool subtract, const char* stepName,
    const decltype(OpenGradient::shape)& shape)
{
    if (canvasSize().isEmpty())
        return;
    endStroke();
    MaskState state = *m_state;
    const bool goesOn = state.gradient && state.gradient->shape.index() == shape.index();
    OpenGradient open = goesOn ? *state.gradient : OpenGradient{state.pixels};
    open.shape = shape;
    const bool blank = subtract != open.isInverted;
    const MaskPixels below = open.below.exist() ? open.below : MaskPixels(canvasSize(), blank);
    // After an inversion the control on the canvas draws the opposite gradient.
    state.pixels = open.isInverted
        ? drawn(gradient.inverted(), below.inverted(), subtract).inverted()
        : drawn(gradient, below, subtract);
    const QString key = joinKey(QString("gradient over %1").arg(open.below.revision()));
    state.gradient = std::make_shared<const OpenGradient>(std::move(open));
    change(stepName, state, News::Values, key);
}

void KXMask::applyGradient()
{
    if (!hasOpenGradient())
        return;
    MaskState state = *m_state;
    state.gradient = nullptr;
    change({}, state);
}

void KXMask::finishDrawing()
{
    applyGradient();
    endStroke();
}
