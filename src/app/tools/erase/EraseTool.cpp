#include "tools/erase/EraseTool.h"

#include "canvas/KXImageView.h"
#include "canvas/cursors.h"
#include "commands/toolCommands.h"
#include "layers/KXMask.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "retouch/erasing.h"
#include "tables/ToolKind.h"
#include "tools/erase/KXEraseModeOptionSegment.h"
#include "tools/touchControls.h"

EraseTool::EraseTool(const Canvas& canvas)
    : StrokeTool(canvas.view, *canvas.document->appState()->settings<KXEraseSettings>())
    , m_canvas(canvas)
    , m_settings(*canvas.document->appState()->settings<KXEraseSettings>())
    , m_lasso(canvas.view)
    , m_work(canvas.document)
{
    m_lasso.callback = [this](const QPolygonF& path) { markPolygon(path); };
    m_observers.add(KXEraseSettingsWantErasing, &m_settings, [this] { erase(); });
    m_observers.add(KXEraseSettingsWantNoMarks, &m_settings, [this] {
        if (m_marks && m_marks->hasMask())
            m_marks->mask()->clearMask();
    });
    m_observers.add(kKXForceShowSubbar, canvas.document->appState(), [this] {
        m_isLeaving = false;
        if (!m_steps) // the result had been kept already
            begin();
    });
    m_settings.setDrawMode(KXEraseSettings::Brush);
    begin();
}

EraseTool::~EraseTool()
{
    m_red = nullptr;
    m_steps.reset();
    m_settings.setDrawMode(KXEraseSettings::Idle);
    showPicture(m_canvas.document->imageProcessor());
}

// ---- the copy

void EraseTool::begin()
{
    m_work.beginWithCopy([this](const auto& copy) { usePicture(copy); });
}

void EraseTool::usePicture(const KXImageProcessor::Processor& picture)
{
    m_picture = picture;
    m_marks = picture->createLayer();
    m_marks->setName(localized("Erase"));
    picture->setEditedLayer(m_marks);
    picture->setShowMask(true);
    m_steps.emplace(m_canvas.document, picture, "Erase mode entered");
    m_red = std::make_unique<RedMask>(m_canvas, picture);
    m_marksObservers.clear();
    m_marksObservers.add(
        kKXLayerMaskDidChangeNotification, m_marks->mask(), [this] { m_red->update(); });
    showPicture(picture);
}

// Both look the same when they take turns.
void EraseTool::showPicture(const KXImageProcessor::Processor& picture)
{
    const auto state = m_canvas.document->appState();
    state->shouldFitReconfiguredImageToScreen = false;
    state->setWorkingProcessor(picture);
}

// ---- marks

bool EraseTool::leftMouseDown(const KXMouseEvent& press)
{
    if (!m_picture)
        return true;
    if (m_settings.drawMode() != KXEraseSettings::Polygon)
        return StrokeTool::leftMouseDown(press);
    m_lasso.leftMouseDown(press);
    return true;
}

void EraseTool::beginStroke(const KXMouseEvent& press)
{
    m_settings.strokeWillBegin(press);
    beginOnMarks();
}

void EraseTool::beginOnMarks()
{
    const auto mask = m_marks->mask();
    mask->finishDrawing();
    mask->setEraseMode(m_settings.isEraseBrush());
    if (!mask->eraseMode() || mask->hasPixels()) // else there is nothing to take away
        mask->beginStrokeUpdatePreview(false);
}

void EraseTool::drawTo(QPointF relativePoint, double pressure)
{
    if (m_marks->mask()->eraseMode() != m_settings.isEraseBrush()) // by a key
        beginOnMarks();
    m_marks->mask()->updateAtRelativePoint(relativePoint,
        relativeRadius(m_settings.radiusAt(pressure)), m_settings.opacity(), m_settings.softness());
}

// Together with what was marked before.
void EraseTool::markPolygon(const QPolygonF& path)
{
    const auto mask = m_marks->mask();
    mask->finishDrawing();
    mask->generatePolygon(
        path, m_picture->canvasSize(), {}, [&](const std::shared_ptr<KXMask>& polygon) {
            m_picture->historyManager()->registerHistoryWithActionName(
                localized("%1: Polygonal Mask").arg(m_marks->name()));
            m_marks->applyMask(polygon->unionMask(mask));
            return true;
        });
}

QCursor EraseTool::brushCursor() const { return m_settings.currentBrushCursor(); }

std::optional<QCursor> EraseTool::cursorAt(QPointF point) const
{
    if (!m_picture)
        return Qt::ArrowCursor;
    return m_settings.drawMode() == KXEraseSettings::Polygon ? polygonalCursor()
                                                             : StrokeTool::cursorAt(point);
}

void EraseTool::handIsHeld(bool isHeld) { m_settings.setHandMode(isHeld); }

void EraseTool::paint(QPainter& painter) const { m_lasso.paint(painter); }

void EraseTool::pictureDidMove()
{
    if (m_red)
        m_red->update();
}

// ---- erasing

void EraseTool::erase()
{
    if (!m_picture)
        return;
    m_marks->mask()->finishDrawing();
    if (m_marks->isMaskEmpty())
        return m_canvas.document->tellNews(localized("Mark what shall go"));

    const auto fill
        = [picture = m_picture->snapshot(), marks = m_marks->mask()->state()->pixels,
              path = m_picture->historyManager()->newTexturePathWithExtension("tif")](
              std::stop_token stop) { return erasingLayer(picture, marks, path, stop); };
    m_work.beginLayer("Erasing...", fill, [this](const KXLayer::Ref& layer) {
        showErased(layer);
        m_isLeaving ? keepResult() : m_work.end();
    });
}

// It holds what was erased before, too.
void EraseTool::showErased(const KXLayer::Ref& layer)
{
    m_picture->historyManager()->registerHistoryWithActionName("Erase: Apply");
    const KXLayer::Ref former = result();
    m_picture->addLayer(layer, int(m_picture->layers().size()) - 1);
    if (former)
        m_picture->removeLayer(former);
    m_marks->mask()->clearMask();
}

KXLayer::Ref EraseTool::result() const
{
    const auto& layers = m_picture->layers(); // the picture, the result and the marks
    return layers.size() == 3 ? layers[1] : nullptr;
}

void EraseTool::keepResult() { m_work.endWithResult(result(), m_steps, "Erase: Apply", "Erase"); }

void EraseTool::finish(bool apply)
{
    using namespace KXEditImageScreenAction;
    (apply ? eraseToolApply : eraseToolCanceled)().fire();
    m_lasso.clear();
    if (!apply || !m_steps)
        return;
    m_marks->mask()->finishDrawing();
    m_isLeaving = true;
    if (!m_marks->isMaskEmpty())
        erase();
    else if (result())
        keepResult();
}

static TouchItem wayOutOfLasso(const TouchItem& item)
{
    return [item](KXDocument& document) {
        const TouchControl control = item(document);
        KXPolygonView::addWayOut(control.view);
        return control;
    };
}

static std::vector<TouchItem> touchItems()
{
    using Eraser = KXEraseSettings;
    const auto mode = [](const char* title, const char* picture, Eraser::DrawMode drawMode) {
        return wayOutOfLasso(
            touch::option(title, picture, &Eraser::shownMode, &Eraser::setDrawMode, drawMode));
    };
    return {touch::sizeOfBrush(), mode("Mark", "btn_brush", Eraser::Brush),
        mode("Unmark", "btn_erase", Eraser::EraseBrush), touch::gap(),
        touch::button("Erase", "erase_icon",
            [](KXDocument& document) { document.appState()->settings<Eraser>()->erase(); }),
        wayOutOfLasso(touch::done())};
}

static const bool registered = registerTool({
    .mode = KXModeErase,
    .command = {COMMAND(KXUIIdSelectErase), .title = "Erase", .keys = {control('e')},
        .isPossible = canKeepResult},
    .picture = "erase_icon",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<EraseTool>(canvas); },
    .strip = [] { return std::make_shared<KXEraseModeOptionSegment>(); },
    .brush = [](KXAppStateService& state) { return state.settings<KXEraseSettings>(); },
    .touchItems = touchItems,
    .touchNews
    = {kKXEraseSettingsModeDidChangeNotification, kKXEraseSettingsHandModeDidChangeNotification},
    .onReset = takeAllStepsBack,
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdEraseApply), .reaction = applyTool},
});
