#pragma once

#include "effects/KXFilterSettings.h"

// While two colors are laid over the picture's halves.
class KXBiColorSettings : public KXFilterSettings { };
