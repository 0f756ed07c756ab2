#include "tools/crop/CropTool.h"

#include "canvas/KXImageView.h"
#include "canvas/PreviewRoad.h"
#include "canvas/cursors.h"
#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "hosts/KXSPluginModeManager.h"
#include "reports/events.h"
#include "tables/ToolKind.h"
#include "tools/crop/KXCropModeViewController.h"
#include "tools/crop/cropOverlay.h"

#include <numbers>

CropTool::CropTool(const Canvas& canvas)
    : m_canvas(canvas)
    , m_settings(*canvas.document->appState()->settings<KXCropModeSettings>())
{
    const auto state = m_canvas.document->appState();
    const KXImageView& view = m_canvas.view;
    m_settings.begin(CropFrame(view.cropDescription(), view.photographSize(), view.orientation()));
    m_observers.add(KXCropDescParamDidChangeNotification, &m_settings, [this] { showFrame(); });
    m_observers.add(kKXCropResetNotification, state,
        [this] { m_settings.change([](CropFrame& frame) { frame.reset(); }); });
    m_observers.add(
        kKXImageProcessorImageOrientationDidChange, m_canvas.document->imageProcessor(), [this] {
            m_drag.reset(); // its frame and its side are those from before
            const int orientation = m_canvas.document->imageProcessor()->orientation();
            m_settings.change([=](CropFrame& frame) {
                frame.setTurning(false);
                frame.setOrientation(orientation);
            });
        });
    state->setCompareEnabled(false);
    m_canvas.road.whenWholePhotographIsReady(m_guard([this, hold = state->transitHold()] {
        m_isShown = true;
        m_canvas.view.setShowsWholePhotograph(true);
        showFrame();
        march();
    }));
}

CropTool::~CropTool()
{
    m_settings.end();
    m_canvas.view.setShowsWholePhotograph(false);
}

void CropTool::finish(bool apply)
{
    if (apply && m_settings.cropDescriptionHasChanges()) {
        KXEditImageScreenAction::cropToolApply().fire();
        m_canvas.document->imageProcessor()->setCropDescription(m_settings.frame()->crop());
    } else {
        KXEditImageScreenAction::cropToolCanceled().fire();
        m_canvas.view.setCropDescription(m_settings.initialCropDescription());
    }
}

// ---- mouse

CropTool::Grip CropTool::gripAt(QPointF point) const
{
    static constexpr double reach = 20, reachAround = 150; // points beside an edge
    const QRectF frame = shownFrame();
    const auto side = [](double position, double from, double to) {
        const double inwards = std::min(reach, (to - from) / 3); // a small frame can be moved, too
        return position < from + inwards ? -1 : position > to - inwards ? 1 : 0;
    };
    const QPoint nearest(
        side(point.x(), frame.left(), frame.right()), side(point.y(), frame.top(), frame.bottom()));

    const auto isWithin = [&](double distance) {
        return frame.adjusted(-distance, -distance, distance, distance).contains(point);
    };
    if (!m_isShown || !isWithin(reachAround))
        return {};
    if (!isWithin(reach))
        return {Grip::Around, nearest};
    return {nearest.isNull() ? Grip::Inside : Grip::Side, nearest};
}

bool CropTool::leftMouseDown(const KXMouseEvent& press)
{
    const Grip grip = gripAt(press.location);
    const CropFrame& frame = *m_settings.frame();
    if (grip.place != Grip::Nothing)
        m_drag = {grip, frame, press.location, press.location, frame.angle()};
    return true;
}

void CropTool::leftMouseDragged(const KXMouseEvent& event)
{
    if (!m_drag)
        return;
    if (m_drag->grip.place == Grip::Around)
        return turn(event.location);
    CropFrame frame = m_drag->frame;
    const double pointsToPixel
        = m_canvas.view.frameForCrop().width() / m_settings.frame()->size().width();
    const QPointF way = (event.location - m_drag->press) / pointsToPixel;
    if (m_drag->grip.place == Grip::Inside)
        frame.moveBy(-way); // the photograph follows the pointer
    else
        frame.dragSide(m_drag->grip.side, 2 * way); // the middle moves along
    m_settings.setFrame(frame);
}

// By half of the way that the pointer takes around the frame, which makes small angles easy.
void CropTool::turn(QPointF to)
{
    const auto clockwise = [center = shownFrame().center()](QPointF point) {
        return std::atan2(point.x() - center.x(), point.y() - center.y());
    };
    const double way = clockwise(to) - clockwise(std::exchange(m_drag->last, to));
    constexpr double limit = std::numbers::pi / 4;
    m_drag->angle
        = std::clamp(m_drag->angle + std::remainder(way, 2 * std::numbers::pi) / 2, -limit, limit);
    m_settings.change([this](CropFrame& frame) {
        frame.setTurning(true);
        frame.setAngle(m_drag->angle);
    });
}

void CropTool::leftMouseUp(const KXMouseEvent&)
{
    if (std::exchange(m_drag, {}))
        m_settings.change([](CropFrame& frame) { frame.setTurning(false); });
}

QCursor CropTool::cursorForSide(QPoint side) const
{
    const QCursor cursor = leftRightCursor(std::atan2(side.y(), side.x()));
    return m_drag ? cursorByAddingSizePopup(cursor, m_settings.frame()->size(), side) : cursor;
}

static QCursor cursorForTurning(QPoint side)
{
    static constexpr QCursor (*cursors[3][3])()
        = {{rotationLeftBottomCursor, rotationBottomCursor, rotationRightBottomCursor},
            {rotationLeftCursor, rotationTopCursor, rotationRightCursor},
            {rotationLeftTopCursor, rotationTopCursor, rotationRightTopCursor}};
    return cursors[side.y() + 1][side.x() + 1]();
}

std::optional<QCursor> CropTool::cursorAt(QPointF point) const
{
    const Grip here = gripAt(point), held = m_drag ? m_drag->grip : here;
    switch (held.place) {
    case Grip::Nothing:
        return Qt::ArrowCursor;
    case Grip::Around:
        return cursorForTurning(here.side);
    case Grip::Inside:
        return m_drag ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    case Grip::Side:
        return cursorForSide(held.side);
    }
    return {};
}

// ---- look

void CropTool::showFrame()
{
    m_canvas.view.setCropDescription(m_settings.frame()->crop());
    m_canvas.view.updateTool();
}

// On whole points, so that its lines are sharp.
QRectF CropTool::shownFrame() const
{
    const QRectF frame = m_canvas.view.frameForCrop();
    return {std::ceil(frame.x()), std::ceil(frame.y()), std::floor(frame.width()),
        std::floor(frame.height())};
}

void CropTool::march()
{
    constexpr double secondsForStep = 0.1; // rare enough for a processor at rest
    m_dashPhase += 2;
    for (const QRectF& strip : stripsOfCropFrame(shownFrame()))
        m_canvas.view.updateTool(strip);
    m_nextStep.start(secondsForStep, [this] { march(); });
}

void CropTool::paint(QPainter& painter) const
{
    if (m_isShown)
        paintCropFrame(
            painter, m_canvas.view.rect(), shownFrame(), m_settings.frame()->crop(), m_dashPhase);
}

static bool canCrop(KXDocument&, const QVariant&)
{
    return !KXSPluginModeManager::sharedManager().needsSameSize();
}

static const bool registered = registerTool({
    .mode = KXModeCrop,
    .command = {COMMAND(KXUIIdCrop), .title = "Crop", .keys = {key('c')}, .isPossible = canCrop},
    .picture = "crop_icon",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<CropTool>(canvas); },
    .strip = [] { return std::make_shared<KXCropModeViewController>(); },
    .onReset =
        [](KXDocument& document) {
            postNotificationName(kKXCropResetNotification, document.appState());
        },
});
