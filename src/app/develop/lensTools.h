#pragma once

#include "layers/KXImageEffect.h"

class KXDocument;

// What the panel over the filters shows in a mode of the lens family: lens correction or
// perspective of the active layer. Null in other modes, and for a layer without a picture.
std::shared_ptr<const KXEffectParametersGroup> lensGroup(KXDocument& document, quint64 mode);
