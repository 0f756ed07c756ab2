#include "commands/toolCommands.h"

#include "document/KXDocument.h"
#include "tables/ToolBrush.h"

// A dial also turns by parts of a step: those count for masks only.
static Reaction changeBrush(void (ToolBrush::*change)(double step), double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        const double asked = numberOf(object, step);
        const bool isForMask = document.appState()->currentMode() == KXModeBrush;
        if (auto* brush = document.appState()->brushInUse())
            (brush->*change)(isForMask ? asked : std::trunc(asked));
    };
}

static void resetBrush(KXDocument& document, const QVariant&)
{
    if (auto* brush = document.appState()->brushInUse())
        brush->resetSettings();
}

static Condition canChangeBrush(bool (ToolBrush::*isAtEnd)() const)
{
    return [=](KXDocument& document, const QVariant&) {
        const auto* brush = document.appState()->brushInUse();
        return brush && !(brush->*isAtEnd)();
    };
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdBrushSizeInc), .keys = {key(']')},
        .reaction = changeBrush(&ToolBrush::changeBrushRadiusWithStep, 1),
        .isPossible = canChangeBrush(&ToolBrush::isBrushRadiusMax)},
    {COMMAND(KXUIIdBrushSizeDec), .keys = {key('[')},
        .reaction = changeBrush(&ToolBrush::changeBrushRadiusWithStep, -1),
        .isPossible = canChangeBrush(&ToolBrush::isBrushRadiusMin)},
    {COMMAND(KXUIIdBrushSoftInc), .keys = {shift(']'), shift('}')},
        .reaction = changeBrush(&ToolBrush::changeWithShift, 1),
        .isPossible = canChangeBrush(&ToolBrush::isMaxWithShift)},
    {COMMAND(KXUIIdBrushSoftDec), .keys = {shift('['), shift('{')},
        .reaction = changeBrush(&ToolBrush::changeWithShift, -1),
        .isPossible = canChangeBrush(&ToolBrush::isMinWithShift)},
    {COMMAND(KXUIIdBrushReset), .reaction = resetBrush},
    {COMMAND(KXUIIdChangeBrushSize),
        .reaction = changeBrush(&ToolBrush::changeBrushRadiusWithStep, 1)},
    {COMMAND(KXUIIdChangeBrushSoftnes),
        .reaction = changeBrush(&ToolBrush::changeSoftnessWithStep, 1)},
});
