#pragma once

#include "commands/commands.h"

// How the picture is looked at. Made where the table of commands names them.

enum Zoom { In, Out, OriginalSize, Fit };
Reaction zoom(Zoom type);
Reaction zoomTo(double percent);
void toggleZoom(KXDocument& document, const QVariant&); // between fitted and 100 %
bool canZoomIn(KXDocument& document, const QVariant&);
bool canZoomOut(KXDocument& document, const QVariant&);

Reaction quickCompare(bool isOn);
void toggleQuickCompare(KXDocument& document, const QVariant&);
void toggleCompare(KXDocument& document, const QVariant&);

bool isQuickComparing(KXDocument& document);
bool isComparing(KXDocument& document);

void toggleFullScreen(KXDocument& document, const QVariant&);
void toggleFullScreenPreview(KXDocument& document, const QVariant&); // the picture alone
void windowOrderFront(KXDocument& document, const QVariant&);
