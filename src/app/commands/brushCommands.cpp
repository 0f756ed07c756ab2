#include "commands/toolCommands.h"

#include "document/KXDocument.h"
#include "tools/ToolBrush.h"

static Reaction brushSize(double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        if (auto* brush = document.appState()->brushInUse())
            brush->changeBrushRadiusWithStep(int(numberOf(object, step)));
    };
}

static Reaction brushSoftness(double step)
{
    return [=](KXDocument& document, const QVariant& object) {
        if (auto* brush = document.appState()->brushInUse())
            brush->changeSoftnessWithStep(int(numberOf(object, step)));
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
    {COMMAND(KXUIIdBrushSizeInc), .keys = {key(']')}, .reaction = brushSize(1),
        .isPossible = canChangeBrush(&ToolBrush::isBrushRadiusMax)},
    {COMMAND(KXUIIdBrushSizeDec), .keys = {key('[')}, .reaction = brushSize(-1),
        .isPossible = canChangeBrush(&ToolBrush::isBrushRadiusMin)},
    {COMMAND(KXUIIdBrushSoftInc), .keys = {shift(']'), shift('}')}, .reaction = brushSoftness(1),
        .isPossible = canChangeBrush(&ToolBrush::isSoftnessMax)},
    {COMMAND(KXUIIdBrushSoftDec), .keys = {shift('['), shift('{')}, .reaction = brushSoftness(-1),
        .isPossible = canChangeBrush(&ToolBrush::isSoftnessMin)},
    {COMMAND(KXUIIdBrushReset), .reaction = resetBrush},
    {COMMAND(KXUIIdChangeBrushSize), .reaction = brushSize(1)},
    {COMMAND(KXUIIdChangeBrushSoftnes), .reaction = brushSoftness(1)},
});
