#include "tools/dodgeburn/DodgeBurnTool.h"

#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "layers/KXDodgeBurnDispatchGroup.h"
#include "layers/KXMask.h"
#include "tables/ToolKind.h"
#include "tools/dodgeburn/KXDodgeBurnOptionSegment.h"
#include "tools/touchControls.h"

DodgeBurnTool::DodgeBurnTool(const Canvas& canvas, std::shared_ptr<KXDodgeBurnSettings> settings)
    : MaskStrokeTool(canvas, *settings)
    , m_settings(std::move(settings))
    , m_filter(canvas.document, m_settings->layer)
{
    canvas.document->appState()->setFilterCatalogVisible(false);
}

QCursor DodgeBurnTool::brushCursor() const { return m_settings->currentBrushCursor(); }

void DodgeBurnTool::beginStroke(const KXMouseEvent& press)
{
    m_settings->strokeWillBegin(press);
    const auto layer = m_settings->dodgeBurnLayer();
    if (!layer || (m_settings->isEraseBrush() && !layer->hasMask())) // nothing to take away
        return;
    m_drawn = layer->mask();
    m_stroke = KXDodgeBurnDispatchGroup::shared()->beginStroke();
    beginOnMask();
    showStroke();
}

void DodgeBurnTool::beginOnMask()
{
    static constexpr const char* steps[]{"Dodge & Burn: Brush Erase", "Dodge & Burn: Brush Lighten",
        "Dodge & Burn: Brush Darken"}; // by state
    static constexpr int modes[]{2, 1, 0};

    m_state = m_settings->state();
    m_canvas.document->historyManager()->registerHistoryWithActionName(steps[m_state]);
    m_settings->prepareDodgeLayer();
    m_drawn->setBrushMode(modes[m_state]);
    m_drawn->beginStrokeUpdatePreview(false);
}

void DodgeBurnTool::drawTo(QPointF relativePoint, double)
{
    if (!m_drawn)
        return;
    if (m_state != m_settings->state()) // by a key
        beginOnMask();
    m_drawn->updateAtRelativePoint(relativePoint, relativeRadius(m_settings->brushRadius()),
        m_settings->strength(), m_settings->softness());
}

void DodgeBurnTool::endStroke()
{
    MaskStrokeTool::endStroke();
    m_stroke = nullptr;
}

// ---- the tool and its keys

static std::shared_ptr<KXDodgeBurnSettings> settingsOf(KXAppStateService& state)
{
    return state.effectSettings<KXDodgeBurnSettings>();
}

static void resetLight(KXDocument& document)
{
    if (const auto settings = settingsOf(*document.appState()))
        resetFilterOf(document, settings->dodgeBurnLayer());
}

static void dodgeBurnLightenDarken(KXDocument& document, const QVariant&)
{
    const auto settings = settingsOf(*document.appState());
    if (settings && settings->state() != KXDodgeBurnSettings::Erase)
        settings->setState(settings->state() == KXDodgeBurnSettings::Dodge
                ? KXDodgeBurnSettings::Burn
                : KXDodgeBurnSettings::Dodge);
}

static std::vector<TouchItem> touchItems()
{
    using Light = KXDodgeBurnSettings;
    return {touch::option("Lighten", "dodge_icon", &Light::state, &Light::setState, Light::Dodge),
        touch::option("Darken", "burn_icon", &Light::state, &Light::setState, Light::Burn),
        touch::gap(), touch::reset(), touch::done()};
}

static const bool registered = registerTool({
    .mode = KXModeDodgeBurn,
    .canvasTool = [](const Canvas& canvas) -> std::unique_ptr<CanvasTool> {
        const auto settings = settingsOf(*canvas.document->appState());
        return settings ? std::make_unique<DodgeBurnTool>(canvas, settings) : nullptr;
    },
    .strip = [] { return std::make_shared<KXDodgeBurnOptionSegment>(); },
    .brush = [](KXAppStateService& state) { return settingsOf(state).get(); },
    .touchItems = touchItems,
    .onReturn = leaveEffect,
    .onReset = resetLight,
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdDodgeBurnLightenDarken), .keys = {key('x')}, .reaction = dodgeBurnLightenDarken},
});
