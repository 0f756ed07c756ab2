#pragma once

#include "commands/editReactions.h"

class ToolBrush;

// What keys and buttons mean for the tool, or for the effect on the canvas, that is in use. Steps
// come with the command as a number, else the one that is given here counts.

double numberOf(const QVariant& object, double otherwise);

// For effects on the canvas: back to the latest tool. Where that can't edit the mask, to the hand.
void leaveEffect(KXDocument& document);
template <class Part> void resetFilterOf(KXDocument& document, const Part& part) // may be null
{
    if (const auto layer = part ? part->parent() : nullptr)
        resetFilter(document, QVariant::fromValue(layer));
}

void enterReaction(KXDocument& document, const QVariant&);
void escReaction(KXDocument& document, const QVariant&); // keeps what was done, like Return
void backspaceReaction(KXDocument& document, const QVariant&);
void doneReaction(KXDocument& document, const QVariant&);
void resetReaction(KXDocument& document, const QVariant&);
void applyTool(KXDocument& document, const QVariant&);
bool isToolInUse(KXDocument& document, const QVariant&);

// ---- brushes

Reaction brushSize(double step);
Reaction brushSoftness(double step);
void resetBrush(KXDocument& document, const QVariant&);
Condition canChangeBrush(bool (ToolBrush::*isAtEnd)() const);

void changeBrushOpacity(KXDocument& document, const QVariant& step);
void applyBrush(KXDocument& document, const QVariant&);
Reaction brushState(int drawState); // 0 draws, 1 erases
void changeBrushState(KXDocument& document, const QVariant&); // to the other one
void dodgeBurnLightenDarken(KXDocument& document, const QVariant&);

// ---- the frame of the crop tool: moved and enlarged by multiples of the step, in pixels

Reaction cropRect(double x, double y, double width, double height);
void cropRotate(KXDocument& document, const QVariant& radians); // up to 45 degrees to each side
void cropAspectRatio(KXDocument& document, const QVariant& ratio);
void resetCropRotate(KXDocument& document, const QVariant&);
void resetCropSize(KXDocument& document, const QVariant&);

// ---- gradients, which hear of it by notification

Reaction gradientStep(const char* notification);
Reaction gradientMove(const char* notification, double x, double y); // the way back
void radialInvert(KXDocument& document, const QVariant&);
