#pragma once

#include "tables/commands.h"

// Steps come with a command as a number, else the one that is given here counts.
double numberOf(const QVariant& object, double otherwise);

void applyTool(KXDocument& document, const QVariant&);

// For the buttons that a tool ends with, whose keys aren't the same for all tools.
QString toolTipOfDone(bool isAlsoEscape = true);
QString toolTipOfReset(bool isAlsoDelete = true);

// For effects on the canvas: back to the latest tool. Where that can't edit the mask, to the hand.
void leaveEffect(KXDocument& document);

void resetFilter(KXDocument& document, const QVariant& layer);
template <class Part> void resetFilterOf(KXDocument& document, const Part& part) // may be null
{
    if (const auto layer = part ? part->parent() : nullptr)
        resetFilter(document, QVariant::fromValue(layer));
}
