#pragma once

#include "tools/touchControls.h"

// The layer whose mask a command works on: the one that comes with it, else the one that is edited,
// else the active one. Null where no mask can be drawn: the photograph, its development, painted
// filters, and layers that have gone.
std::shared_ptr<KXLayer> layerOfMask(const KXDocument& document, const QVariant& layer = {});

// The same as a condition, and what to do where it doesn't hold.
bool canHaveMask(KXDocument& document, const QVariant& layer);
inline constexpr char addLayerFirst[] = "The photograph has no mask: add a layer first";

// Chooses a tool, for the mask of the layer or the filter that comes with the command, if any.
Reaction drawMask(quint64 mode);
TouchItem maskOnTouchStrip(); // shows and hides it

// Tools that draw masks work on this one from then on. A filter stays in the active layer.
void editMaskOf(const std::shared_ptr<KXLayer>& layer, KXImageProcessor& processor);
