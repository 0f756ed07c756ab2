#include "tools/places/KXFocusBlurController.h"

#include "canvas/KXImageView.h"
#include "canvas/KXPreviewAdditionalToolbar.h"
#include "document/KXDocument.h"

static void closeArea(KXDocument& document) { document.appState()->showAboveHand(nullptr); }

KXFocusBlurController::KXFocusBlurController(
    const Canvas& canvas, const std::shared_ptr<KXImageEffect>& effect)
    : m_document(canvas.document)
    , m_view(canvas.view)
    , m_toolbar(canvas.toolbar)
    , m_ovals(canvas.view, &PictureScene::seenPicture)
    , m_blur(effect)
    , m_filter(canvas.document, effect->parent(), closeArea)
{
    m_view.fitToScreen();
    m_ovals.waitForBeginning = false;
    m_ovals.callback = [this](bool isDragging) { areaDidChange(isDragging); };
    m_toolbar.showView(m_bar.view());
    m_bar.focusButtonDidClick = [this] { m_view.updateTool(); };
    m_bar.applyButtonDidClick = [document = KXWeak<KXDocument>(canvas.document)] {
        // Not at once: the button ends with its bar.
        callLater(0, [document] {
            if (document)
                closeArea(*document.lock());
        });
    };
    m_blur.didChange = [this] { showArea(); };
    showArea();
    canvas.document->appState()->setEffectAboveHand(effect);
}

KXFocusBlurController::~KXFocusBlurController()
{
    m_toolbar.hide();
    if (const auto document = m_document.lock())
        document->appState()->setEffectAboveHand(nullptr);
}

// ---- the pointer

bool KXFocusBlurController::leftMouseDown(const KXMouseEvent& press)
{
    if (isAreaShown())
        m_ovals.leftMouseDown(press);
    return isAreaShown();
}

std::optional<QCursor> KXFocusBlurController::cursorAt(QPointF point) const
{
    return isAreaShown() ? std::optional(m_ovals.cursorAt(point)) : std::nullopt;
}

void KXFocusBlurController::paint(QPainter& painter) const
{
    if (isAreaShown())
        m_ovals.paint(painter);
}

// ---- the filter

void KXFocusBlurController::showArea()
{
    if (m_blur)
        m_ovals.area
            = {m_blur["Tilt"], m_blur["InnerRadius"], m_blur["OuterRadius"], m_blur["AspectRatio"],
                {m_blur["RelativeOriginX"], m_blur["RelativeOriginY"]}, m_blur["Inverted"] > 0};
    m_view.updateTool();
}

void KXFocusBlurController::areaDidChange(bool isDragging)
{
    if (!isDragging)
        return m_blur.endChanging();
    const FocusArea& area = m_ovals.area;
    m_blur.set(
        {{"Tilt", area.tilt}, {"InnerRadius", area.innerRadius}, {"OuterRadius", area.outerRadius},
            {"AspectRatio", area.aspectRatio}, {"RelativeOriginX", area.relativeOrigin.x()},
            {"RelativeOriginY", area.relativeOrigin.y()}},
        "Focus Blur: Area");
    showArea(); // the oval stays where the filter's values end
}
