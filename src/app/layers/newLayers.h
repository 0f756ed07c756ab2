#pragma once

#include "document/KXDocument.h"

// New layers come directly above the active one and are active from then on, with the filters of a
// new picture at hand. Each is one step of the history.

bool canAddLayer(KXDocument& document); // now, in this mode
void addAdjustmentLayer(KXDocument& document);
void addImageLayer(KXDocument& document); // asks for its file
