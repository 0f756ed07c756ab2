#include "tables/commands.h"

#include "document/BuildFeatures.h"
#include "document/KXDocument.h"
#include "sheets/KXSheet.h"
#include "tables/KXMode.h"

static Reaction zoom(ZoomType type)
{
    return [=](KXDocument& document, const QVariant&) { document.appState()->zoomWithType(type); };
}

static Reaction zoomTo(double percent)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->zoomWithPercent(percent);
    };
}

static void toggleZoom(KXDocument& document, const QVariant& object)
{
    (document.appState()->isFitToScreen ? zoomTo(100) : zoom(ZoomType::Fit))(document, object);
}

static bool canZoomIn(KXDocument& document, const QVariant&)
{
    return document.appState()->isZoomInAvailable;
}

static bool canZoomOut(KXDocument& document, const QVariant&)
{
    return document.appState()->isZoomOutAvailable;
}

static Reaction quickCompare(bool isOn)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->setQuickCompareEnabled(isOn);
    };
}

static void toggleQuickCompare(KXDocument& document, const QVariant&)
{
    document.appState()->setQuickCompareEnabled(!document.appState()->isQuickCompareEnabled());
}

static void toggleCompare(KXDocument& document, const QVariant&)
{
    document.appState()->setCompareEnabled(!document.appState()->isCompareEnabled());
}

static bool isQuickComparing(KXDocument& document)
{
    return document.appState()->isQuickCompareEnabled();
}

static bool isComparing(KXDocument& document) { return document.appState()->isCompareEnabled(); }

static void toggleFullScreen(KXDocument& document, const QVariant&)
{
    if (QWidget* window = document.appState()->currentWindow)
        window->setWindowState(window->windowState() ^ Qt::WindowFullScreen);
}

static void toggleFullScreenPreview(KXDocument& document, const QVariant&)
{
    const auto state = document.appState();
    if (!state->isCurrentMode({KXModeHand, KXModeBrush})
        || KXSheet::attachedSheet(state->currentWindow))
        return;
    state->transitStartWithRelease(KXModeHand);
    state->setImageFullScreen(!state->isImageFullScreen());
}

static bool canToggleFullScreenPreview(KXDocument&, const QVariant&)
{
    return BuildFeatures::shared().imageFullScreen;
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdZoomIn), .title = "Zoom In", .keys = {control('+'), control('=')},
        .reaction = zoom(ZoomType::In), .isPossible = canZoomIn},
    {COMMAND(KXUIIdZoomOut), .title = "Zoom Out", .keys = {control('-')},
        .reaction = zoom(ZoomType::Out), .isPossible = canZoomOut},
    {COMMAND(KXUIIdZoomOriginalSize), .title = "Actual Size", .keys = {control('1')},
        .reaction = zoom(ZoomType::OriginalSize)},
    {COMMAND(KXUIIdZoomFit), .title = "Fit to Screen", .keys = {control('0')},
        .reaction = zoom(ZoomType::Fit)},
    {COMMAND(KXUIIdZoomPopup)},
    {COMMAND(KXUIIdZoom25), .reaction = zoomTo(25)},
    {COMMAND(KXUIIdZoom50), .reaction = zoomTo(50)},
    {COMMAND(KXUIIdZoom100), .reaction = zoomTo(100)},
    {COMMAND(KXUIIdZoom200), .reaction = zoomTo(200)},
    {COMMAND(KXUIIdZoom300), .reaction = zoomTo(300)},
    {COMMAND(KXUIIdZoom600), .reaction = zoomTo(600)},
    {COMMAND(KXUIIdZoom1200), .reaction = zoomTo(1200)},
    {COMMAND(KXUIIdZoomToggle), .reaction = toggleZoom},
    {COMMAND(KXUIIdQuickCompareKeyDown), .keys = {key('\\')}, .reaction = quickCompare(true)},
    {COMMAND(KXUIIdQuickCompareKeyUp), .reaction = quickCompare(false)},
    {COMMAND(KXUIIdQuickCompare), .title = "Quick Compare", .reaction = toggleQuickCompare,
        .isOn = isQuickComparing},
    {COMMAND(KXUIIdToggleCompare), .title = "Compare", .keys = {key(';')},
        .reaction = toggleCompare, .isOn = isComparing},
    {COMMAND(KXUIIdToggleFullScreen), .title = "Toggle Full Screen", .keys = {functionKey(11)},
        .reaction = toggleFullScreen, .isPossible = always},
    {COMMAND(KXUIIdToggleFullScreenPreview), .title = "Toggle Full Screen Preview",
        .keys = {key('f')}, .reaction = toggleFullScreenPreview,
        .isPossible = canToggleFullScreenPreview},
    {COMMAND(KXUIIdHisto)},
    {COMMAND(KXUIIdLayersVisible)},
    {COMMAND(KXUIIdPresetsVisible)},
    {COMMAND(KXUIIdAdjustersVisible)},
});
