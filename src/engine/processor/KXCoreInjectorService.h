#pragma once

#include "classes/KXBaseInjectorService.h"

// Makes what the engine offers by name: image processors, layers, pictures, history managers and
// merge settings.
class KXCoreInjectorService : public KXBaseInjectorService { };
