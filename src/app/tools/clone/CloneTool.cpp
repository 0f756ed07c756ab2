#include "tools/clone/CloneTool.h"

#include "canvas/KXBeginDrawViewController.h"
#include "canvas/KXImageView.h"
#include "canvas/PreviewRoad.h"
#include "canvas/cursors.h"
#include "commands/toolCommands.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "retouch/KXCloneAndStampProcessor.h"
#include "tables/ToolKind.h"
#include "tools/clone/KXCloneAndStampSettings.h"
#include "tools/clone/KXCloneModeViewController.h"
#include "tools/masks/maskMenus.h"
#include "tools/touchControls.h"

#include <QPainter>

CloneTool::CloneTool(const Canvas& canvas)
    : StrokeTool(canvas.view, *canvas.document->appState()->settings<KXCloneAndStampSettings>())
    , m_canvas(canvas)
    , m_brush(*canvas.document->appState()->settings<KXCloneAndStampSettings>())
    , m_work(canvas.document)
{
    m_brush.setEraseMode(false);
    for (const char* name : {KXCloneAndStampBrushRadiusDidChange, KXCloneAndStampSoftnessDidChange,
             KXCloneAndStampOpacityDidChange, KXCloneAndStampEraseModeDidChange,
             KXCloneAndStampSourceKeyDidChange})
        m_observers.add(name, &m_brush, [this] {
            m_canvas.view.invalidateCursor();
            showStamp();
        });
    m_observers.add(kKXForceShowSubbar, canvas.document->appState(), [this] {
        if (!m_steps) // the result had been kept already
            begin();
    });
    begin();
}

CloneTool::~CloneTool()
{
    m_canvas.view.updateTool();
    if (!m_clone)
        return;
    m_clone->setResultCallback(nullptr);
    m_clone->setOriginalCallback(nullptr);
    m_clone->setPreviewCallback(nullptr);
    m_steps.reset();
    m_canvas.road.updateEverything();
}

// ---- the picture

void CloneTool::begin()
{
    const auto picture = m_canvas.document->imageProcessor();
    picture->setEditedLayer(nullptr);
    m_work.begin("Preparing...");
    KXCloneAndStampProcessor::make(picture->snapshot(), m_guard([this](const auto& clone) {
        if (!clone)
            return m_work.endWithoutPicture(clone.error());
        usePicture(*clone);
        m_work.end();
    }));
}

void CloneTool::usePicture(const std::shared_ptr<KXCloneAndStampProcessor>& picture)
{
    m_clone = picture;
    m_steps.emplace(m_canvas.document, picture, "Clone and Stamp mode entered");
    KXImageView& view = m_canvas.view;
    picture->setResultCallback([&view](const auto& image, QSizeF, QRectF region, QRectF changed) {
        if (!changed.isNull() || region == view.croppedImageRegion()) // else it has moved on
            view.setPreviewImage(image, changed);
    });
    picture->setOriginalCallback(
        [&view](const auto& image, QSizeF, QRectF) { view.setQuickCompareImage(image); });
    picture->setPreviewCallback(
        [&view](const auto& image) { view.setProcessedCroppedLowRes(image); });

    m_cloneObservers.clear();
    for (const char* name : {KXCloneAndStampClonePointUpdated, KXCloneAndStampStampPointUpdated})
        m_cloneObservers.add(name, picture, [this] {
            m_canvas.hint.setMessage(
                m_clone->clonePoint().isNull() ? localized("Click to set the source") : QString());
            m_canvas.view.invalidateCursor();
            updateRing();
        });
    m_canvas.hint.setMessage(localized("Click to set the source"));
    showPicture();
}

void CloneTool::showPicture()
{
    const auto shown = m_canvas.road.obtainPreviewRequestParametersForScale(1);
    m_clone->setRoi(shown.roi);
    m_clone->setSize(shown.size);
    m_clone->updateResult();
}

// Until it rests, strokes are painted into what moves along.
void CloneTool::pictureDidMove()
{
    if (!m_clone)
        return;
    constexpr double secondsAfterMove = 0.1;
    m_clone->cancelPreview();
    updateRing();
    m_pictureRests.start(secondsAfterMove, [this] {
        showPicture();
        showStamp();
    });
}

// ---- mouse and pen

bool CloneTool::isOnPicture(QPointF point) const
{
    return m_canvas.view.frameForImageVisiblePart().contains(point);
}

bool CloneTool::choosesSource() const
{
    return m_brush.choosesSource() || (m_clone->clonePoint().isNull() && !m_brush.isEraseBrush());
}

bool CloneTool::leftMouseDown(const KXMouseEvent& press)
{
    if (!m_clone)
        return true;
    m_brush.strokeWillBegin(press);
    if (!choosesSource())
        return StrokeTool::leftMouseDown(press);
    if (isOnPicture(press.location))
        m_clone->setClonePoint(m_canvas.view.transformPointToImageCoordinateSystem(press.location));
    return true;
}

void CloneTool::beginStroke(const KXMouseEvent& press)
{
    m_canvas.document->appState()->setQuickCompareEnabled(false); // who paints wants to see it
    m_clone->setEraseMode(m_brush.isEraseBrush());
    if (!m_brush.isEraseBrush() && m_clone->stampPoint().isNull())
        m_clone->setStampPoint(m_canvas.view.transformPointToImageCoordinateSystem(press.location));
    m_clone->beginStroke();
}

void CloneTool::drawTo(QPointF relativePoint, double pressure)
{
    m_clone->updateAtRelativePoint(relativePoint, relativeRadius(m_brush.radiusAt(pressure)),
        m_brush.opacityAt(pressure), m_brush.softness());
}

void CloneTool::endStroke() { m_clone->endStroke(); }

void CloneTool::leftMouseDragged(const KXMouseEvent& event)
{
    StrokeTool::leftMouseDragged(event);
    pointerIsAt(event.location);
}

void CloneTool::leftMouseUp(const KXMouseEvent& event)
{
    StrokeTool::leftMouseUp(event);
    pointerIsAt(event.location);
}

bool CloneTool::rightMouseDown(const KXMouseEvent& event) { return openBrushMenu(m_canvas, event); }

void CloneTool::mouseMoved(const KXMouseEvent& event) { pointerIsAt(event.location); }
void CloneTool::mouseExited() { pointerIsAt({}); }

void CloneTool::handIsHeld(bool isHeld)
{
    if (isHeld)
        pointerIsAt({});
}

void CloneTool::pointerIsAt(std::optional<QPointF> place)
{
    m_pointer = place;
    showStamp();
}

// ---- what the next dab would do

void CloneTool::showStamp()
{
    if (!m_clone)
        return;
    updateRing();
    if (isDrawing())
        return;
    if (!m_pointer || choosesSource() || m_brush.isEraseBrush())
        return m_clone->cancelPreview();
    m_clone->setEraseMode(false);
    m_clone->previewAtRelativePoint(m_canvas.view.relativePoint(*m_pointer),
        relativeRadius(m_brush.brushRadius()), m_brush.opacity(), m_brush.softness());
}

// It stays where the source was chosen until there is a target, and goes along with the brush then.
std::optional<QPointF> CloneTool::placeOfSource() const
{
    if (!m_clone || !m_pointer || m_clone->clonePoint().isNull() || m_brush.choosesSource()
        || m_brush.isEraseBrush())
        return {};
    const auto onView = [this](QPointF pixel) {
        return m_canvas.view.transformPointFromImageCoordinateSystem(pixel);
    };
    QPointF place = onView(m_clone->clonePoint());
    if (!m_clone->stampPoint().isNull())
        place += *m_pointer - onView(m_clone->stampPoint());
    return isOnPicture(place) ? std::optional(place) : std::nullopt;
}

QRectF CloneTool::ringAround(QPointF place) const
{
    const double radius = m_brush.brushRadius();
    return {place.x() - radius, place.y() - radius, 2 * radius, 2 * radius};
}

void CloneTool::updateRing()
{
    const auto update = [this] {
        if (m_ring)
            m_canvas.view.updateTool(ringAround(*m_ring).adjusted(-4, -4, 4, 4));
    };
    update(); // where it was
    m_ring = placeOfSource();
    update();
}

void CloneTool::paint(QPainter& painter) const
{
    if (!m_ring)
        return;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(Qt::NoBrush);
    for (const auto& [color, width] :
        {std::pair(QColor(0, 0, 0, 160), 3.), {QColor(Qt::white), 1.}}) {
        painter.setPen(QPen(color, width));
        painter.drawEllipse(ringAround(*m_ring));
        painter.drawLine(*m_ring - QPointF(4, 0), *m_ring + QPointF(4, 0));
        painter.drawLine(*m_ring - QPointF(0, 4), *m_ring + QPointF(0, 4));
    }
}

QCursor CloneTool::brushCursor() const { return m_brush.currentBrushCursor(); }

std::optional<QCursor> CloneTool::cursorAt(QPointF point) const
{
    if (!m_clone)
        return Qt::ArrowCursor;
    if (choosesSource() && !isDrawing())
        return isOnPicture(point) ? cursorWithImageName("clon_cursor") : Qt::ArrowCursor;
    return StrokeTool::cursorAt(point);
}

// ---- the way out

void CloneTool::finish(bool apply)
{
    using namespace KXEditImageScreenAction;
    (apply ? cloneAndStampToolApply : cloneAndStampToolCanceled)().fire();
    if (!apply || !m_steps || !m_clone->enoughChangesForApply())
        return;
    m_work.begin("Processing...");
    m_clone->createResultingLayerWithCompletion(m_guard([this](const Result<KXLayer::Ref>& layer) {
        if (!layer)
            return m_work.endWithFailure(layer.error());
        m_work.endWithResult(*layer, m_steps, "Clone And Stamp: Apply", "Clone & Stamp");
    }));
}

static std::vector<TouchItem> touchItems()
{
    using Clone = KXCloneAndStampSettings;
    return {touch::sizeOfBrush(),
        touch::option("Clone", "clone_icon", &Clone::isEraseMode, &Clone::setEraseMode, false),
        touch::option("Erase", "btn_erase", &Clone::isEraseMode, &Clone::setEraseMode, true),
        touch::gap(), touch::done()};
}

static const bool registered = registerTool({
    .mode = KXModeClone,
    .command = {COMMAND(KXUIIdSelectClone), .title = "Clone and Stamp", .keys = {control('j')},
        .isPossible = canKeepResult},
    .picture = "clone_icon",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<CloneTool>(canvas); },
    .strip = [] { return std::make_shared<KXCloneModeViewController>(); },
    .brush = [](KXAppStateService& state) { return state.settings<KXCloneAndStampSettings>(); },
    .touchItems = touchItems,
    .touchNews = {KXCloneAndStampBrushRadiusDidChange, KXCloneAndStampEraseModeDidChange},
    .onReset = takeAllStepsBack,
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdCloneApply), .reaction = applyTool},
});
