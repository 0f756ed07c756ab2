#include "commands/toolCommands.h"

#include "commands/KXUIValidator.h"
#include "document/KXDocument.h"
#include "menus/keyText.h"
#include "resources/KXSLocalization.h"
#include "tables/ToolKind.h"

double numberOf(const QVariant& object, double otherwise)
{
    const bool isNumber = object.typeId() != QMetaType::QString && object.canConvert<double>();
    const double number = isNumber ? object.toDouble() : otherwise;
    return std::isnan(number) ? otherwise : std::clamp(number, -1e6, 1e6); // tools count in int
}

// ---- the end of a tool

void leaveEffect(KXDocument& document)
{
    const auto processor = document.imageProcessor();
    const bool canEditMask = processor && processor->canEditLayer(processor->activeLayer());
    const quint64 tool = document.appState()->modeService().navigationMode();
    document.appState()->transitStartWithRelease(
        belongsTo(tool, ModeFamily::Mask) && !canEditMask ? quint64(KXModeHand) : tool);
}

void applyTool(KXDocument& document, const QVariant&)
{
    document.appState()->onSubbarApplyOrCancel(true);
}

static QString keyOf(KXUIMark mark) { return textOfKey(KXUIValidator::keyEquivalentMark(mark)); }

QString toolTipOfDone(bool isAlsoEscape)
{
    const QString escape = isAlsoEscape ? ", " + keyOf(KXUIIdEscReaction) : QString();
    return localized("Done") + " (" + localized("Return") + escape + ')';
}

QString toolTipOfReset(bool isAlsoDelete)
{
    const QString key = isAlsoDelete ? " (" + keyOf(KXUIIdBackspaceReaction) + ')' : QString();
    return localized("Takes all changes back") + key;
}

// The hand has nothing to end, so that its keys are free for the focused control.
static bool isToolInUse(KXDocument& document, const QVariant&)
{
    return document.appState()->currentMode() != KXModeHand
        || document.appState()->effectAboveHand();
}

static bool canEscape(KXDocument& document, const QVariant& object)
{
    return isToolInUse(document, object) || document.appState()->isFilterCatalogVisible();
}

static const ToolKind& toolInUse(KXDocument& document)
{
    return toolOfMode(document.appState()->currentMode());
}

static void enterReaction(KXDocument& document, const QVariant& object)
{
    if (document.appState()->effectAboveHand())
        document.appState()->showAboveHand(nullptr);
    else if (const auto& onReturn = toolInUse(document).onReturn)
        onReturn(document);
    else
        applyTool(document, object);
}

static void escReaction(KXDocument& document, const QVariant& object)
{
    if (document.appState()->isFilterCatalogVisible())
        document.appState()->setFilterCatalogVisible(false);
    else if (const auto& onEscape = toolInUse(document).onEscape)
        onEscape(document);
    else
        enterReaction(document, object);
}

static void resetReaction(KXDocument& document, const QVariant&)
{
    if (const auto& onReset = toolInUse(document).onReset)
        onReset(document);
}

static void backspaceReaction(KXDocument& document, const QVariant& object)
{
    // With an Apply to follow, Delete would take back more than the last step.
    if (!belongsTo(document.appState()->currentMode(), ModeFamily::Tool))
        resetReaction(document, object);
}

static void doneReaction(KXDocument& document, const QVariant& object)
{
    const quint64 mode = document.appState()->currentMode();
    const bool isFilter = belongsTo(mode, ModeFamily::Effect) && toolInUse(document).onReturn;
    if (isFilter || belongsTo(mode, ModeFamily::Mask | ModeFamily::Lens))
        enterReaction(document, object);
}

constexpr char16_t enter = 3, carriageReturn = 13, escape = 27, backspace = 127;

static const bool registered = registerCommands({
    {COMMAND(KXUIIdEnterReaction), .keys = {key(enter), key(carriageReturn)},
        .reaction = enterReaction, .isPossible = isToolInUse},
    {COMMAND(KXUIIdEscReaction), .keys = {key(escape)}, .reaction = escReaction,
        .isPossible = canEscape},
    {COMMAND(KXUIIdBackspaceReaction), .keys = {key(backspace)}, .reaction = backspaceReaction},
    {COMMAND(KXUIIdChangeModeReaction)},
    {COMMAND(KXUIIdDoneReaction), .reaction = doneReaction},
    {COMMAND(KXUIIdResetReaction), .reaction = resetReaction},
});
