#pragma once

#include "effects/KXFilterSettingsProtocol.h"

// Base for filters whose controls on the canvas move the filter's own parameters.
class KXFilterSettings : public KXFilterSettingsProtocol { };
