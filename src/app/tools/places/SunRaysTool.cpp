#include "canvas/KXImageView.h"
#include "commands/toolCommands.h"
#include "editors/FilterInUse.h"
#include "editors/KXFilterSettings.h"
#include "editors/PlacedEffect.h"
#include "tables/ToolKind.h"
#include "tools/places/KXBaseModeController.h"
#include "tools/places/KXSunLightRaysControlView.h"

namespace {

// Puts the sun where it stands in the photograph.
class SunRaysTool : public CanvasTool {
public:
    SunRaysTool(const Canvas& canvas, const KXFilterSettings& settings)
        : m_view(canvas.view)
        , m_sun(canvas.view)
        , m_rays(settings.effect)
        , m_filter(canvas.document, settings.layer)
    {
        m_view.fitToScreen();
        m_sun.callback = [this](bool isDragging) { sunDidMove(isDragging); };
        m_rays.didChange = [this] { showSun(); };
        showSun();
    }

    bool leftMouseDown(const KXMouseEvent& press) override
    {
        m_sun.leftMouseDown(press);
        return true;
    }
    void leftMouseDragged(const KXMouseEvent& event) override { m_sun.leftMouseDragged(event); }
    void leftMouseUp(const KXMouseEvent& event) override { m_sun.leftMouseUp(event); }
    std::optional<QCursor> cursorAt(QPointF point) const override { return m_sun.cursorAt(point); }
    void paint(QPainter& painter) const override { m_sun.paint(painter); }

private:
    void showSun();
    void sunDidMove(bool isDragging);

    KXImageView& m_view;
    KXSunLightRaysControlView m_sun;
    PlacedEffect m_rays;
    FilterInUse m_filter;
};

}

// The filter counts from the top, in percent.
void SunRaysTool::showSun()
{
    m_sun.relativeOrigin = {m_rays["X"] / 100, 1 - m_rays["Y"] / 100};
    m_view.updateTool();
}

void SunRaysTool::sunDidMove(bool isDragging)
{
    if (!isDragging)
        return m_rays.endChanging();
    m_rays.set({{"X", 100 * m_sun.relativeOrigin.x()}, {"Y", 100 * (1 - m_sun.relativeOrigin.y())}},
        "Sunrays: Center adjusted");
}

static const bool registered = registerTool({
    .mode = KXModeSunLightRays,
    .canvasTool = [](const Canvas& canvas) -> std::unique_ptr<CanvasTool> {
        const auto settings = canvas.document->appState()->effectSettings<KXFilterSettings>();
        return settings ? std::make_unique<SunRaysTool>(canvas, *settings) : nullptr;
    },
    .strip = [] { return std::make_shared<KXBaseModeController>("SUNRAYS"); },
    .onEscape = leaveEffect,
});
