#include "layers/KXMask.h"

#include "layers/BrushStroke.h"
#include "layers/KXLayer.h"
#include "layers/LayerOwner.h"
#include "pictures/KXImage.h"

#include <QPainter>

KXMask::KXMask(const MaskState& state, KXLayer* layer)
    : KXMask(std::make_shared<const MaskState>(state), layer)
{
}

KXMask::KXMask(std::shared_ptr<const MaskState> state, KXLayer* layer)
    : m_layer(layer)
    , m_state(std::move(state))
{
}

KXMask::~KXMask() = default;

LayerOwner* KXMask::owner() const { return m_layer ? m_layer->owner() : nullptr; }

QSize KXMask::canvasSize() const
{
    return owner() ? owner()->canvasSize().toSize() : m_state->pixels.size();
}

// Successive changes of one value are one step.
QString KXMask::joinKey(const QString& name) const
{
    return QString("%1 mask %2").arg(m_layer ? m_layer->id() : 0).arg(name);
}

std::shared_ptr<KXImage> KXMask::buffer() const
{
    if (!hasPixels())
        return nullptr;
    return std::make_shared<KXImage>(m_state->pixels.plane(), ColorProfile::working());
}

static StateChange maskChange() { return {.kind = kKXLayerMaskDidChangeNotification}; }

void KXMask::assign(PictureChange& change, MaskState state, News news)
{
    const bool isWhole = news == News::WholeMask || state.pixels.exist() != hasPixels();
    m_state = std::make_shared<const MaskState>(std::move(state));
    change.post({kKXLayerMaskDidChangeNotification, shared_from_this(), isWhole});
}

void KXMask::change(const QString& stepName, MaskState state, News news, const QString& joinKey)
{
    PictureChange change(owner(), PictureChange::Step{stepName, joinKey, maskChange()});
    change.begin();
    assign(change, std::move(state), news);
}

void KXMask::updateMask()
{
    PictureChange change(owner(), PictureChange::Step{{}, {}, maskChange()});
    change.begin();
    change.post({kKXLayerMaskDidChangeNotification, shared_from_this(), false});
}

static bool isSame(const MaskState& a, const MaskState& b)
{
    return a.pixels.revision() == b.pixels.revision() && a.isEnabled == b.isEnabled
        && a.paintingStarted == b.paintingStarted && a.density == b.density
        && a.feather == b.feather;
}

bool KXMask::isSameAs(const KXMask& mask) const { return isSame(*m_state, *mask.m_state); }

MaskState KXMask::dropDrawing()
{
    m_stroke.reset();
    MaskState state = *m_state;
    state.gradient = nullptr;
    return state;
}

void KXMask::restore(const std::shared_ptr<const MaskState>& state)
{
    m_stroke.reset();
    PictureChange change(owner());
    if (!isSame(*state, *m_state) || state->gradient != m_state->gradient) {
        const bool isNew = state->pixels.revision() != m_state->pixels.revision();
        assign(change, *state, isNew ? News::WholeMask : News::Values);
    }
    m_state = state; // the same object as in the history
}

void KXMask::apply(const std::shared_ptr<const KXMask>& mask)
{
    const MaskState before = dropDrawing();
    MaskState state = mask ? *mask->m_state : MaskState();
    state.gradient = nullptr;
    if (state.pixels.exist() && !canvasSize().isEmpty())
        state.pixels = state.pixels.scaledTo(canvasSize());

    if (isSame(state, before))
        change({}, state, News::WholeMask);
    else if (mask)
        change("Mask", state, News::WholeMask);
    else
        change("Mask: Delete", state, News::WholeMask);
}

void KXMask::setEnabled(bool enabled)
{
    MaskState state = *m_state;
    state.isEnabled = enabled;
    m_state = std::make_shared<const MaskState>(std::move(state));
}

static double limited(double value, double most, double otherwise)
{
    return std::isfinite(value) ? std::clamp(value, 0., most) : otherwise;
}

void KXMask::setDensity(double density)
{
    MaskState state = *m_state;
    state.density = limited(density, 100, state.density);
    if (state.density != m_state->density)
        change("Mask: Density", state, News::Values, joinKey("Density"));
}

void KXMask::setFeather(double feather)
{
    MaskState state = *m_state;
    state.feather = limited(feather, 1000, state.feather);
    if (state.feather != m_state->feather)
        change("Mask: Feather", state, News::Values, joinKey("Feather"));
}

void KXMask::fillWith(double value)
{
    if (canvasSize().isEmpty())
        return;
    MaskState state = dropDrawing();
    state.pixels = MaskPixels(canvasSize(), value);
    state.paintingStarted = false;
    change("Mask: Fill", state, News::WholeMask);
}

void KXMask::clearMask()
{
    MaskState state = dropDrawing();
    state.pixels = {};
    state.paintingStarted = false;
    change("Mask: Clear", state, News::WholeMask);
}

// Its control shows the opposite gradient from then on.
static OpenGradient inverted(OpenGradient gradient)
{
    gradient.below = gradient.below.inverted();
    gradient.isInverted = !gradient.isInverted;
    if (auto* linear = std::get_if<LinearGradient>(&gradient.shape))
        linear->rotation = std::remainder(linear->rotation + M_PI, 2 * M_PI);
    else if (auto* radial = std::get_if<RadialGradient>(&gradient.shape))
        radial->invert = !radial->invert;
    return gradient;
}

void KXMask::invertMask()
{
    if (canvasSize().isEmpty())
        return;
    endStroke();
    MaskState state = *m_state;
    state.pixels = hasPixels() ? state.pixels.inverted() : MaskPixels(canvasSize(), 0);
    if (state.gradient)
        state.gradient = std::make_shared<const OpenGradient>(inverted(*state.gradient));

    PictureChange change(owner(), PictureChange::Step{"Mask: Invert", {}, maskChange()});
    change.begin();
    assign(change, state, News::WholeMask);
    change.post({kKXLayerMaskDidInvert, shared_from_this()});
}

void KXMask::generatePolygon(const QPolygonF& path, QSizeF imageSize, QRectF,
    const std::function<bool(std::shared_ptr<KXMask>)>& callback) const
{
    MaskState state;
    state.pixels = MaskPixels(imageSize.toSize(), 0);
    const QRect area = path.boundingRect().toAlignedRect() & state.pixels.rect();
    if (!area.isEmpty()) {
        QImage image(area.size(), QImage::Format_Grayscale8);
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::white);
        painter.translate(-area.topLeft());
        painter.drawPolygon(path, Qt::WindingFill);
        painter.end();

        cv::Mat values;
        cv::Mat(area.height(), area.width(), CV_8UC1, image.bits(), image.bytesPerLine())
            .convertTo(values, CV_16U, 257);
        state.pixels.write(area.topLeft(), values);
    }
    callback(std::make_shared<KXMask>(state));
}

std::shared_ptr<KXMask> KXMask::unionMask(const std::shared_ptr<const KXMask>& mask) const
{
    if (!mask || !mask->hasPixels())
        return std::make_shared<KXMask>(*m_state);
    if (!hasPixels())
        return std::make_shared<KXMask>(*mask->m_state);

    MaskState state = *m_state;
    const MaskPixels other = mask->m_state->pixels.scaledTo(state.pixels.size());
    state.pixels.change(state.pixels.rect(), [&](QPoint origin, cv::Mat& part) {
        cv::max(part, other.read({origin, QSize(part.cols, part.rows)}), part);
    });
    return std::make_shared<KXMask>(state);
}
