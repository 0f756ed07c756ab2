#include "merge/askHowToMerge.h"

#include "merge/KXHDRMergeViewController.h"
#include "tables/KXMode.h"
#include "tables/ToolKind.h"
#include "tables/commands.h"
#include "views/subviews.h"
#include "window/KXWindowController.h"

namespace {

// Kept with the state of its document.
struct Question {
    std::shared_ptr<KXHDRMergeViewController> dialog; // until it has gone from the window
    KXObservers transits;
};

}

static Question& questionOf(KXDocument& document)
{
    return *document.appState()->settings<Question>();
}

static void show(KXHDRMergeViewController& dialog)
{
    embedInContainer(
        dialog.contentView(), KXWindowController::sharedWindowController().contentView());
    dialog.hdrMergeControllerShow();
}

// The change of mode waits until the dialog has gone.
static void hide(const std::shared_ptr<KXDocument>& document)
{
    const auto dialog = questionOf(*document).dialog;
    dialog->hdrMergeControllerHideWithCompletion(
        [=, hold = document->appState()->transitHold()]() mutable {
            questionOf(*document).dialog = nullptr;
            hold = nullptr;
        });
}

void askHowToMerge(
    const std::shared_ptr<KXDocument>& document, const QList<QUrl>& urls, MergeAnswer answer)
{
    const auto state = document->appState();
    Question& question = questionOf(*document);
    question.dialog = std::make_shared<KXHDRMergeViewController>(document, urls);
    question.dialog->answer = std::move(answer);

    const auto observe
        = [&](const Notice<Transit>& step, std::function<void(const Transit&)> react) {
              question.transits.add(step, state, [react, &question](const Transit& transit) {
                  if (question.dialog)
                      react(transit);
              });
          };
    // Another change of mode may still be on its way.
    const auto enter = [state = state.get()] { state->transitStartWithRelease(KXModeHDRMerge); };
    question.transits.clear();
    observe(kKXForceShowSubbar, [=](const Transit&) { enter(); });
    observe(kKXTransitEndNotification, [=](const Transit&) { enter(); });
    observe(kKXTransitPreEnterNotification, [&question](const Transit& transit) {
        if (transit.toMode == KXModeHDRMerge)
            show(*question.dialog);
    });
    observe(
        kKXTransitPreEscapeNotification, [asked = std::weak_ptr(document)](const Transit& transit) {
            if (transit.fromMode == KXModeHDRMerge)
                hide(asked.lock());
        });
    enter();
}

// ---- its keys and commands

static void create(KXDocument& document, const QVariant&)
{
    if (const auto dialog = questionOf(document).dialog)
        dialog->createHDR();
}

static void cancel(KXDocument& document, const QVariant&)
{
    if (const auto dialog = questionOf(document).dialog)
        dialog->cancelHDR();
}

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdCreateHDR), .reaction = create},
    {COMMAND(KXUIIdCancelHDR), .reaction = cancel},
});

// The dialog is no tool, but answers to the same keys.
static const bool registered = registerTool({
    .mode = KXModeHDRMerge,
    .onReturn =
        [](KXDocument& document) {
            if (const auto dialog = questionOf(document).dialog)
                dialog->pressFocusedButton();
        },
    .onEscape = [](KXDocument& document) { cancel(document, {}); },
});
