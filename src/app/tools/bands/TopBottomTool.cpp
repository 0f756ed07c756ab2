#include "tools/bands/TopBottomTool.h"

#include "canvas/KXImageView.h"
#include "commands/toolCommands.h"
#include "editors/KXActiveFilterModel.h"
#include "tables/ToolKind.h"
#include "tools/bands/KXTopBottomTuningModeViewController.h"

TopBottomTool::TopBottomTool(const Canvas& canvas)
    : m_canvas(canvas)
    , m_band(canvas.document)
    , m_lines(canvas.view, &PictureScene::seenPicture)
    , m_filter(canvas.document, m_band.filter())
{
    m_canvas.view.fitToScreen();
    m_lines.waitForBeginning = false;
    m_lines.callback = [this](bool isDragging) { linesDidChange(isDragging); };
    m_band.didChange = [this] { showBand(); };
    showBand();
}

bool TopBottomTool::leftMouseDown(const KXMouseEvent& press)
{
    m_lines.leftMouseDown(press);
    return true;
}

std::optional<QCursor> TopBottomTool::cursorAt(QPointF point) const
{
    return m_lines.cursorAt(point);
}

// Heights of the band count from the top, those of the lines from the bottom.
void TopBottomTool::showBand()
{
    m_lines.relativeOrigin = {m_band["HorizontalShift"] / 100, 1 - m_band["VerticalShift"] / 100};
    m_lines.relativeHeight = m_band["Blend"] / 200;
    m_lines.tilt = qDegreesToRadians(m_band["Rotation"]);
    m_canvas.view.updateTool();
}

void TopBottomTool::linesDidChange(bool isDragging)
{
    if (!isDragging)
        return m_band.endChanging();
    m_band.set(
        {{"HorizontalShift", 100 * m_lines.relativeOrigin.x()},
            {"VerticalShift", 100 * (1 - m_lines.relativeOrigin.y())},
            {"Blend", 200 * m_lines.relativeHeight}, {"Rotation", qRadiansToDegrees(m_lines.tilt)}},
        m_band.title() + ": Band");
    showBand(); // pulled farther than the filter goes, the lines stay where its values end
}

// ---- the tools

static std::unique_ptr<CanvasTool> makeTool(const Canvas& canvas)
{
    return std::make_unique<TopBottomTool>(canvas);
}

static std::shared_ptr<KXViewController> makeStrip()
{
    return std::make_shared<KXTopBottomTuningModeViewController>();
}

static void resetBand(KXDocument& document)
{
    resetFilterOf(
        document, document.appState()->settings<KXActiveFilterModel>()->topBottomEffect.lock());
}

static const bool areRegistered = [] {
    for (const KXMode mode : {KXModeBiColor, KXModeAdjGradient})
        registerTool({.mode = mode,
            .canvasTool = makeTool,
            .strip = makeStrip,
            .onReturn = leaveEffect,
            .onReset = resetBand});
    return true;
}();
