#include "tools/transform/TransformTool.h"

#include "canvas/KXImageView.h"
#include "canvas/cursors.h"
#include "commands/toolCommands.h"
#include "layers/KXLayer.h"
#include "reports/events.h"
#include "tables/ToolKind.h"
#include "tools/transform/KXTransformModeViewController.h"
#include "tools/transform/transformOverlay.h"

TransformTool::TransformTool(const Canvas& canvas)
    : m_canvas(canvas)
    , m_settings(*canvas.document->appState()->settings<KXTransformSettings>())
{
    m_observers.add(KXTransformSettingsDidChangeNotification, &m_settings, [this] {
        updateOutline(); // where it was
        m_shownPlace = m_settings.frame() ? toView() : QTransform();
        updateOutline();
    });
    m_observers.add(kKXForceShowSubbar, m_canvas.document->appState(), [this] {
        if (!m_history) // the way out was called off
            begin();
    });
    begin();
    m_canvas.view.setPlaceAround([this] { // so that all handles can be seen
        return m_settings.frame() ? m_settings.frame()->toCanvas().mapRect(QRectF(-1, -1, 2, 2))
                                  : QRectF();
    });
    m_canvas.view.fitToScreen();
    march();
}

TransformTool::~TransformTool()
{
    end(true);
    m_canvas.view.setPlaceAround(nullptr);
}

// The chosen layer, where that has a picture that is shown, else the topmost one that has.
static KXLayer::Ref layerToTransform(const KXImageProcessor& processor)
{
    const auto chosen = processor.activeLayer();
    return chosen && chosen->isEnabled() && chosen->source() ? chosen
                                                             : processor.getLastTextureLayer();
}

// Meanwhile the document's own history takes nothing down; at the end it has one step or none.
void TransformTool::begin()
{
    const auto& history = m_canvas.document->pictureHistory();
    const auto processor = m_canvas.document->imageProcessor();
    processor->setEditedLayer(nullptr);
    history->startTemporaryHistoryMode();
    history->registerHistoryWithActionName("Free Transform: Apply");
    m_history.emplace(m_canvas.document, processor, "Free Transform mode entered");
    m_settings.begin(layerToTransform(*processor));
}

void TransformTool::end(bool apply)
{
    if (!m_history)
        return;
    m_drag.reset();
    m_settings.end();
    m_history.reset();
    const auto& history = m_canvas.document->pictureHistory();
    if (apply)
        history->applyTemporaryHistory();
    else
        history->cancelTemporaryHistory();
}

void TransformTool::finish(bool apply)
{
    (apply ? KXEditImageScreenAction::freeTransformToolApply()
           : KXEditImageScreenAction::freeTransformToolCanceled())
        .fire();
    end(apply);
}

// ---- where the frame lies

QTransform TransformTool::toView() const
{
    return m_settings.frame()->toCanvas() * m_canvas.view.transformFromPhotograph();
}

void TransformTool::pictureDidMove()
{
    if (m_settings.frame())
        m_shownPlace = toView();
    m_canvas.view.updateTool();
}

TransformTool::Grip TransformTool::gripAt(QPointF point) const
{
    const QTransform toView = this->toView();
    Grip grip;
    double nearest = std::numeric_limits<double>::infinity();
    for (const QPoint side : sidesOfFrame) {
        const double distance = QLineF(toView.map(QPointF(side)), point).length();
        if (distance < std::min(nearest, reachOfHandle(toView))) {
            grip = {Grip::Side, side};
            nearest = distance;
        }
    }
    if (grip.place == Grip::Around && QRectF(-1, -1, 2, 2).contains(toView.inverted().map(point)))
        grip.place = Grip::Inside;
    return grip;
}

// ---- mouse

bool TransformTool::leftMouseDown(const KXMouseEvent& press)
{
    if (m_settings.frame())
        m_drag = {gripAt(press.location), *m_settings.frame(),
            m_canvas.view.transformPointToImageCoordinateSystem(press.location)};
    return true;
}

void TransformTool::leftMouseDragged(const KXMouseEvent& event)
{
    if (!m_drag)
        return;
    if (m_drag->grip.place == Grip::Around)
        return turn(event.location);

    TransformFrame frame = m_drag->frame;
    const QPointF place = m_canvas.view.transformPointToImageCoordinateSystem(event.location);
    const QTransform toSeen = frame.seenFromCanvas();
    const QPointF way = toSeen.map(place) - toSeen.map(m_drag->press);
    if (m_drag->grip.place == Grip::Inside)
        frame.moveBy(way);
    else
        frame.dragSide(m_drag->grip.side, way, m_settings.isLocked());
    m_settings.drag(frame, m_drag->grip.place == Grip::Inside ? "Move" : "Resize");
}

// With the pointer around the middle of the frame.
void TransformTool::turn(QPointF to)
{
    const QPointF center = toView().map(QPointF());
    const QPointF before
        = m_canvas.view.transformPointFromImageCoordinateSystem(m_drag->press) - center;
    const QPointF now = to - center;
    const double way
        = std::atan2(before.x() * now.y() - before.y() * now.x(), QPointF::dotProduct(before, now));
    TransformFrame frame = m_drag->frame;
    frame.setAngle(frame.angle() + qRadiansToDegrees(way));
    m_settings.drag(frame, "Rotate");
}

void TransformTool::leftMouseUp(const KXMouseEvent&)
{
    m_drag.reset();
    m_settings.endDrag();
}

std::optional<QCursor> TransformTool::cursorAt(QPointF point) const
{
    if (!m_settings.frame())
        return {};
    const QTransform toView = this->toView();
    const auto direction = [center = toView.map(QPointF())](QPointF place) {
        return std::atan2(place.y() - center.y(), place.x() - center.x());
    };
    const Grip grip = m_drag ? m_drag->grip : gripAt(point);
    switch (grip.place) {
    case Grip::Around:
        return rotationCursor(direction(point) - std::numbers::pi / 4);
    case Grip::Inside:
        return m_drag ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    case Grip::Side:
        return resizingCursor(direction(toView.map(QPointF(grip.side))));
    }
    return {};
}

// ---- look

void TransformTool::updateOutline()
{
    for (const QRectF& place : placesOfOutline(m_shownPlace, m_canvas.view.rect()))
        m_canvas.view.updateTool(place);
}

void TransformTool::march()
{
    constexpr double secondsForStep = 0.1; // rare enough for a processor at rest
    ++m_dashPhase;
    updateOutline();
    m_nextStep.start(secondsForStep, [this] { march(); });
}

void TransformTool::paint(QPainter& painter) const
{
    if (m_settings.frame())
        paintTransformFrame(painter, m_shownPlace, m_dashPhase);
}

// ---- the tool

static bool canTransform(KXDocument& document, const QVariant&)
{
    const auto processor = document.imageProcessor();
    return processor && processor->getLastTextureLayer();
}

static const bool registered = registerTool({
    .mode = KXModeTransform,
    .command = {COMMAND(KXUIIdSelectTransform), .title = "Free Transform", .keys = {control('t')},
        .isPossible = canTransform},
    .picture = "transform_icon",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<TransformTool>(canvas); },
    .strip = [] { return std::make_shared<KXTransformModeViewController>(); },
    .onReset
    = [](KXDocument& document) { document.appState()->settings<KXTransformSettings>()->reset(); },
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdTransformApply), .reaction = applyTool},
});
