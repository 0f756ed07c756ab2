#include "tools/places/KXFocusBlurController.h"

#include "canvas/KXImageView.h"
#include "canvas/KXPreviewAdditionalToolbar.h"
#include "document/KXDocument.h"

static void closeArea(KXDocument& document) { document.appState()->showFocusAreaOf(nullptr); }

KXFocusBlurController::KXFocusBlurController(const Canvas& canvas,
    const std::shared_ptr<KXImageEffect>& effect, KXPreviewAdditionalToolbar& toolbar)
    : m_view(canvas.view)
    , m_toolbar(toolbar)
    , m_ovals(canvas.view, &PictureScene::seenPicture)
    , m_effect(effect)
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
    m_changes.add(kKXEffectParameterDidChange, effect, [this] { showArea(); });
    showArea();
}

KXFocusBlurController::~KXFocusBlurController() { m_toolbar.hide(); }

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
    const auto value = [this](const char* name) {
        const auto effect = m_effect.lock();
        return effect ? effect->parameterWithIdentifier(name)->value() : 0;
    };
    m_ovals.area = {value("Tilt"), value("InnerRadius"), value("OuterRadius"), value("AspectRatio"),
        {value("RelativeOriginX"), value("RelativeOriginY")}, value("Inverted") > 0};
    m_view.updateTool();
}

void KXFocusBlurController::areaDidChange(bool isDragging)
{
    const auto effect = m_effect.lock();
    if (!isDragging || !effect)
        return m_gesture.end();
    const FocusArea& area = m_ovals.area;
    const QString step = "Focus Blur: Area";
    m_gesture.willChange(effect->historyManager(), step, true);
    effect->setValues(
        {{"Tilt", area.tilt}, {"InnerRadius", area.innerRadius}, {"OuterRadius", area.outerRadius},
            {"AspectRatio", area.aspectRatio}, {"RelativeOriginX", area.relativeOrigin.x()},
            {"RelativeOriginY", area.relativeOrigin.y()}},
        step);
    showArea(); // the oval stays where the filter's values end
}

void openFocusArea(KXDocument& document)
{
    static const QString identifier = "FocusBlurAdjustmentLayer";
    const auto picture = document.imageProcessor();
    const auto layer = picture->activeLayer();
    const auto found = std::ranges::find(layer->subLayers(), identifier, &KXLayer::identifier);
    KXLayer::Ref filter = found == layer->subLayers().end() ? nullptr : *found;
    if (!filter) {
        filter = picture->effectsProvider()->makeAdjustmentLayerWithIdentifier(identifier, layer);
        document.historyManager()->registerHistoryWithActionName("Focus Blur");
        layer->addLayer(filter);
        filter->effects().front()->parameterWithIdentifier("Amount")->setValue(50);
    }
    document.appState()->showFocusAreaOf(filter->effects().front());
}
