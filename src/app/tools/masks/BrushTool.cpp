#include "tools/masks/BrushTool.h"

#include "commands/KXUIReaction.h"
#include "document/KXDocument.h"
#include "layers/KXMask.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "tables/ToolKind.h"
#include "tools/masks/KXBrushSettings.h"
#include "tools/masks/KXDrawingModeController.h"
#include "tools/masks/maskCommands.h"
#include "tools/masks/maskMenus.h"

BrushTool::BrushTool(const Canvas& canvas)
    : MaskStrokeTool(canvas, *canvas.document->appState()->settings<KXBrushSettings>())
    , m_brush(*canvas.document->appState()->settings<KXBrushSettings>())
    , m_edited(canvas, "%1: Brush Reset")
{
}

void BrushTool::finish(bool)
{
    using namespace KXEditImageScreenAction;
    (m_hasPainted ? maskingBrushApplied : maskingBrushCancelled)().fire();
}

QCursor BrushTool::brushCursor() const { return m_brush.currentBrushCursor(); }

// ---- strokes

void BrushTool::beginStroke(const KXMouseEvent& press)
{
    m_brush.strokeWillBegin(press);
    m_drawn = m_edited.mask();
    if (!m_drawn)
        return;
    m_hasPainted = true;
    const bool goesOn = press.modifiers.testFlag(Qt::ShiftModifier) && m_drawn->strokeInProgress()
        && m_drawn->eraseMode() == m_brush.isEraseBrush();
    if (goesOn)
        m_canvas.document->historyManager()->registerHistoryWithActionName(
            localized("%1: Brush Stroke").arg(m_edited.layerName()));
    else
        beginOnMask();
    showStroke();
}

void BrushTool::beginOnMask()
{
    m_drawn->setEraseMode(m_brush.isEraseBrush());
    m_drawn->beginStrokeUpdatePreview(false);
}

void BrushTool::drawTo(QPointF relativePoint, double pressure)
{
    if (!m_drawn)
        return;
    if (m_drawn->eraseMode() != m_brush.isEraseBrush()) // by a key, or the other end of the pen
        beginOnMask();
    m_drawn->updateAtRelativePoint(relativePoint, relativeRadius(m_brush.radiusAt(pressure)),
        m_brush.opacityAt(pressure), m_brush.softness());
}

void BrushTool::pictureDidMove()
{
    MaskStrokeTool::pictureDidMove();
    m_edited.pictureDidMove();
}

bool BrushTool::rightMouseDown(const KXMouseEvent& event) { return openBrushMenu(m_canvas, event); }

static std::vector<TouchItem> touchItems()
{
    using Brush = KXBrushSettings;
    return {touch::sizeOfBrush(),
        touch::option("Draw", "btn_brush", &Brush::drawState, &Brush::setDrawState, Brush::Draw),
        touch::option("Erase", "btn_erase", &Brush::drawState, &Brush::setDrawState, Brush::Erase),
        touch::gap(), maskOnTouchStrip(), touch::reset(), touch::done()};
}

static const bool registered = registerTool({
    .mode = KXModeBrush,
    .command = {COMMAND(KXUIIdSelectBrush), .title = "Brush", .keys = {key('b')},
        .reaction = drawMask(KXModeBrush), .isPossible = canHaveMask, .hint = addLayerFirst},
    .picture = "btn_brush",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<BrushTool>(canvas); },
    .strip = [] { return std::make_shared<KXDrawingModeController>(); },
    .brush = [](KXAppStateService& state) { return state.settings<KXBrushSettings>(); },
    .touchItems = touchItems,
    .touchNews
    = {kKXBrushSettingsStateDidChangeNotification, kKXBrushSettingsShowMaskDidChangeNotification},
    .onReturn = [](KXDocument& document) { KXUIReaction(document).reactionMark(KXUIIdBrushApply); },
    .onReset = resetMask,
});
