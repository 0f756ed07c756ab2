#include "canvas/KXImageView.h"
#include "canvas/cursors.h"
#include "commands/toolCommands.h"
#include "editors/FilterInUse.h"
#include "tables/ToolKind.h"
#include "tools/pipette/KXPipetLensController.h"
#include "tools/pipette/KXPipetSettings.h"

namespace {

// Picks a place of the picture for a filter.
class PipetteTool : public CanvasTool {
public:
    PipetteTool(const Canvas& canvas, const std::shared_ptr<KXPipetSettings>& settings)
        : m_canvas(canvas)
        , m_settings(settings)
        , m_filter(canvas.document, settings->layer)
        , m_lens(canvas)
    {
    }

    bool leftMouseDown(const KXMouseEvent& press) override;
    void mouseMoved(const KXMouseEvent& event) override { m_lens.showLens(event.location); }
    void mouseExited() override { m_lens.hideLens(); }
    void handIsHeld(bool isHeld) override
    {
        if (isHeld)
            m_lens.hideLens();
    }
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void pictureDidMove() override { m_lens.follow(); }
    void paint(QPainter& painter) const override { m_lens.paint(painter); }

private:
    bool isInPicture(QPointF point) const
    {
        return m_canvas.view.frameForImageVisiblePart().contains(point);
    }

    const Canvas m_canvas;
    const std::shared_ptr<KXPipetSettings> m_settings;
    bool m_hasPicked = false;
    FilterInUse m_filter;
    KXPipetLensController m_lens;
    KXGuard m_guard;
};

}

bool PipetteTool::leftMouseDown(const KXMouseEvent& press)
{
    if (!isInPicture(press.location) || std::exchange(m_hasPicked, true))
        return true;
    const auto leave = [document = m_canvas.document] { leaveEffect(*document); };
    m_settings->setHotSpot(m_canvas.view.transformPointToImageCoordinateSystem(press.location),
        m_canvas.document, m_guard, leave);
    return true;
}

std::optional<QCursor> PipetteTool::cursorAt(QPointF point) const
{
    return isInPicture(point) ? pickerCursor() : Qt::ArrowCursor;
}

static const bool registered = registerTool({
    .mode = KXModePipette,
    .canvasTool = [](const Canvas& canvas) -> std::unique_ptr<CanvasTool> {
        const auto settings = canvas.document->appState()->effectSettings<KXPipetSettings>();
        return settings ? std::make_unique<PipetteTool>(canvas, settings) : nullptr;
    },
    .onEscape = leaveEffect,
});
