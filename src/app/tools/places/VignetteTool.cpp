#include "canvas/KXImageView.h"
#include "commands/toolCommands.h"
#include "editors/FilterInUse.h"
#include "editors/KXFilterSettings.h"
#include "editors/PlacedEffect.h"
#include "tables/ToolKind.h"
#include "tools/controls/marks.h"
#include "tools/places/KXBaseModeController.h"

#include <QPainter>

namespace {

// A click brings the center of the vignette there, and a drag takes it along. Then it is placed.
class VignetteTool : public CanvasTool {
public:
    VignetteTool(const Canvas& canvas, const KXFilterSettings& settings)
        : m_document(canvas.document)
        , m_view(canvas.view)
        , m_vignette(settings.effect)
        , m_filter(canvas.document, settings.layer)
    {
        m_view.fitToScreen();
        m_vignette.didChange = [this] { m_view.updateTool(); };
    }

    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override { placeAt(event.location); }
    void leftMouseUp(const KXMouseEvent& event) override;
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override;

private:
    bool isInPicture(QPointF point) const
    {
        return m_view.frameForImageVisiblePart().contains(point);
    }
    PictureScene::Frame frame() const;
    void placeAt(QPointF point);

    const KXWeak<KXDocument> m_document;
    KXImageView& m_view;
    PlacedEffect m_vignette;
    bool m_isPlacing = false;
    FilterInUse m_filter;
    KXDelayedCall m_leave;
};

}

PictureScene::Frame VignetteTool::frame() const
{
    return m_vignette["CropMode"] >= 10 ? m_view.seenPhotograph() : m_view.seenPicture();
}

// The filter counts from the middle, in percent of half a side, and down.
void VignetteTool::placeAt(QPointF point)
{
    if (!m_isPlacing)
        return;
    const auto [size, toView] = frame();
    const QPointF place = toView.inverted().map(point);
    m_vignette.set({{"Offset X", 200 * place.x() / size.width() - 100},
                       {"Offset Y", 100 - 200 * place.y() / size.height()}},
        "Vignette: Center adjusted");
}

bool VignetteTool::leftMouseDown(const KXMouseEvent& press)
{
    m_isPlacing = isInPicture(press.location);
    placeAt(press.location);
    return true;
}

void VignetteTool::leftMouseUp(const KXMouseEvent&)
{
    m_vignette.endChanging();
    if (std::exchange(m_isPlacing, false))
        m_leave.start(0, [document = m_document] { leaveEffect(*document.lock()); });
}

std::optional<QCursor> VignetteTool::cursorAt(QPointF point) const
{
    return m_isPlacing || isInPicture(point) ? Qt::CrossCursor : Qt::ArrowCursor;
}

void VignetteTool::paint(QPainter& painter) const
{
    const auto [size, toView] = frame();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(m_view.frameForImageVisiblePart());
    paintCenterMark(painter,
        toView.map(QPointF((m_vignette["Offset X"] + 100) / 200 * size.width(),
            (100 - m_vignette["Offset Y"]) / 200 * size.height())));
}

static const bool registered = registerTool({
    .mode = KXModeVingette,
    .canvasTool = [](const Canvas& canvas) -> std::unique_ptr<CanvasTool> {
        const auto settings = canvas.document->appState()->effectSettings<KXFilterSettings>();
        return settings ? std::make_unique<VignetteTool>(canvas, *settings) : nullptr;
    },
    .strip = [] { return std::make_shared<KXBaseModeController>("VIGNETTE"); },
    .onEscape = leaveEffect,
});
