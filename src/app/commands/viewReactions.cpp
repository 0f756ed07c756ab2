#include "commands/viewReactions.h"

#include "document/KXDocument.h"
#include "document/KXMode.h"
#include "sheets/KXSheet.h"
#include "window/KXWindowController.h"

Reaction zoom(Zoom type)
{
    return [=](KXDocument& document, const QVariant&) { document.appState()->zoomWithType(type); };
}

Reaction zoomTo(double percent)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->zoomWithPercent(percent);
    };
}

void toggleZoom(KXDocument& document, const QVariant& object)
{
    (document.appState()->isFitToScreen ? zoomTo(100) : zoom(Fit))(document, object);
}

bool canZoomIn(KXDocument& document, const QVariant&)
{
    return document.appState()->isZoomInAvailable;
}

bool canZoomOut(KXDocument& document, const QVariant&)
{
    return document.appState()->isZoomOutAvailable;
}

Reaction quickCompare(bool isOn)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->setQuickCompareEnabled(isOn);
    };
}

void toggleQuickCompare(KXDocument& document, const QVariant&)
{
    document.appState()->setQuickCompareEnabled(!document.appState()->isQuickCompareEnabled());
}

void toggleCompare(KXDocument& document, const QVariant&)
{
    document.appState()->setCompareEnabled(!document.appState()->isCompareEnabled());
}

bool isQuickComparing(KXDocument& document) { return document.appState()->isQuickCompareEnabled(); }

bool isComparing(KXDocument& document) { return document.appState()->isCompareEnabled(); }

void toggleFullScreen(KXDocument& document, const QVariant&)
{
    if (QWidget* window = document.appState()->currentWindow)
        window->setWindowState(window->windowState() ^ Qt::WindowFullScreen);
}

void toggleFullScreenPreview(KXDocument& document, const QVariant&)
{
    const auto state = document.appState();
    if (!state->isCurrentMode({KXModeHand, KXModeBrush})
        || KXSheet::attachedSheet(state->currentWindow))
        return;
    state->transitStartWithRelease(KXModeHand);
    state->setImageFullScreen(!state->isImageFullScreen());
}

void windowOrderFront(KXDocument&, const QVariant&)
{
    KXDocument::sharedWindowController().bringToFront();
}
