#pragma once

#include "basics/KXWeak.h"
#include "layers/KXImageEffect.h"
#include "models/KXAbstractModel.h"

// The filter whose band across the picture is being placed. Its observers are the controls in the
// option bar and on the canvas.
class KXActiveFilterModel : public KXAbstractModel {
public:
    KXWeak<KXImageEffect> topBottomEffect;
};
