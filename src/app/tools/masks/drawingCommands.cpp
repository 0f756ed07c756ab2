#include "commands/notifications.h"
#include "commands/toolCommands.h"
#include "notifications/KXNotification.h"
#include "tools/masks/KXBrushSettings.h"
#include "tools/masks/maskCommands.h"

Reaction drawMask(quint64 mode)
{
    return [=](KXDocument& document, const QVariant& layer) {
        if (const auto given = layer.value<KXLayer::Ref>())
            editMaskOf(given, *document.imageProcessor());
        document.appState()->transitStartWithRelease(mode);
    };
}

TouchItem maskOnTouchStrip()
{
    return touch::command("Mask", "show_mask", KXUIIdMaskShow, [](KXDocument& document) {
        return document.appState()->settings<KXBrushSettings>()->showMask();
    });
}

// ---- brush

static void changeBrushOpacity(KXDocument& document, const QVariant& step)
{
    document.appState()->settings<KXBrushSettings>()->changeOpacityWithStep(numberOf(step, 1));
}

static void applyBrush(KXDocument& document, const QVariant&)
{
    if (const auto processor = document.imageProcessor())
        processor->setEditedLayer(nullptr);
}

static Reaction brushState(KXBrushSettings::DrawState drawState)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->settings<KXBrushSettings>()->setDrawState(drawState);
    };
}

static Reaction drawWithBrush(KXBrushSettings::DrawState drawState)
{
    return [=](KXDocument& document, const QVariant& object) {
        drawMask(KXModeBrush)(document, object);
        brushState(drawState)(document, object);
    };
}

static void changeBrushState(KXDocument& document, const QVariant& object)
{
    const bool draws
        = document.appState()->settings<KXBrushSettings>()->drawState() == KXBrushSettings::Draw;
    brushState(draws ? KXBrushSettings::Erase : KXBrushSettings::Draw)(document, object);
}

// ---- gradients, which hear of it by notification

static Reaction gradientStep(const Notice<double>& notice)
{
    return [=](KXDocument&, const QVariant& object) {
        postNotificationName(notice, {}, numberOf(object, 1));
    };
}

static Reaction gradientMove(const Notice<QPointF>& notice, double x, double y)
{
    return [=](KXDocument&, const QVariant& object) {
        const double step = numberOf(object, 1);
        postNotificationName(notice, {}, {x * step, y * step});
    };
}

static void radialInvert(KXDocument& document, const QVariant&)
{
    document.appState()->radialGradientToolInvertButtonClicked();
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdBrushApply), .reaction = applyBrush},
    {COMMAND(KXUIIdBrushSelectDraw), .reaction = brushState(KXBrushSettings::Draw)},
    {COMMAND(KXUIIdBrushSelectErase), .reaction = brushState(KXBrushSettings::Erase)},
    {COMMAND(KXUIIdBrushModeAndSelectErase), .reaction = drawWithBrush(KXBrushSettings::Erase),
        .isPossible = canHaveMask},
    {COMMAND(KXUIIdBrushModeAndSelectDraw), .reaction = drawWithBrush(KXBrushSettings::Draw),
        .isPossible = canHaveMask},
    {COMMAND(KXUIIdChangeBrushState), .reaction = changeBrushState},
    {COMMAND(KXUIIdChangeBrushOpacity), .reaction = changeBrushOpacity},
    {COMMAND(KXUIIdGradientApply), .reaction = applyTool},
    {COMMAND(KXUIIdRadialApply), .reaction = applyTool},
    {COMMAND(KXUIIdRadialInvert), .reaction = radialInvert},
    {COMMAND(KXUIIdChangeRadialGradientSize),
        .reaction = gradientStep(kKXChangeRadialGradientSize)},
    {COMMAND(KXUIIdChangeRadialGradientFeather),
        .reaction = gradientStep(kKXChangeRadialGradientFeather)},
    {COMMAND(KXUIIdChangeRadialGradientRotate),
        .reaction = gradientStep(kKXChangeRadialGradientRotate)},
    {COMMAND(KXUIIdChangeRadialGradientHeight),
        .reaction = gradientStep(kKXChangeRadialGradientHeight)},
    {COMMAND(KXUIIdChangeRadialGradientWidth),
        .reaction = gradientStep(kKXChangeRadialGradientWidth)},
    {COMMAND(KXUIIdRadialGradientMoveLeft),
        .reaction = gradientMove(kKXRadialGradientMoveMask, 1, 0)},
    {COMMAND(KXUIIdRadialGradientMoveRight),
        .reaction = gradientMove(kKXRadialGradientMoveMask, -1, 0)},
    {COMMAND(KXUIIdRadialGradientMoveUp),
        .reaction = gradientMove(kKXRadialGradientMoveMask, 0, -1)},
    {COMMAND(KXUIIdRadialGradientMoveDown),
        .reaction = gradientMove(kKXRadialGradientMoveMask, 0, 1)},
    {COMMAND(KXUIIdChangeGradientSize), .reaction = gradientStep(kKXChangeGradientSize)},
    {COMMAND(KXUIIdChangeGradientRotate), .reaction = gradientStep(kKXChangeGradientRotate)},
    {COMMAND(KXUIIdGradientMoveLeft), .reaction = gradientMove(kKXGradientMoveMask, 1, 0)},
    {COMMAND(KXUIIdGradientMoveRight), .reaction = gradientMove(kKXGradientMoveMask, -1, 0)},
    {COMMAND(KXUIIdGradientMoveUp), .reaction = gradientMove(kKXGradientMoveMask, 0, -1)},
    {COMMAND(KXUIIdGradientMoveDown), .reaction = gradientMove(kKXGradientMoveMask, 0, 1)},
});
