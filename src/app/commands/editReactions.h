#pragma once

#include "commands/commands.h"

// What changes the document as a whole: its history, filters, layers and looks.

void undo(KXDocument& document, const QVariant&);
void redo(KXDocument& document, const QVariant&);
bool canUndo(KXDocument& document, const QVariant&);
bool canRedo(KXDocument& document, const QVariant&);
QString undoTitle(KXDocument& document); // with the name of the step
QString redoTitle(KXDocument& document);

void resetFilter(KXDocument& document, const QVariant& layer);
void resetAllFilters(KXDocument& document, const QVariant&);
void removeAllFilters(KXDocument& document, const QVariant&);
bool hasFilters(KXDocument& document, const QVariant&); // the active layer
void resetParameter(KXDocument& document, const QVariant& names); // "effectID", "parameterID"
void changeFilterTab(KXDocument& document, const QVariant& names); // the same: effect and tab
void toggleSingleViewMode(KXDocument& document, const QVariant&);
bool isSingleViewMode(KXDocument& document);
void collapseAllFilters(KXDocument& document, const QVariant&);
void expandAllFilters(KXDocument& document, const QVariant&);
bool hasFilterList(KXDocument& document, const QVariant&);

bool canAddLayer(KXDocument& document, const QVariant&);
void addOriginalImageLayer(KXDocument& document, const QVariant&);
void addBracketItemImageLayer(KXDocument& document, const QVariant& exposure); // "name", "url"

void applyPreset(KXDocument& document, const QVariant& index);
void applyPresetGroup(KXDocument& document, const QVariant& identifier);
void changePresetAmount(KXDocument& document, const QVariant& step);
void resetPresetAmount(KXDocument& document, const QVariant&);
