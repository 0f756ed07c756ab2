#pragma once

#include "basics/Result.h"

// Modules are parts of the program in files beside it, each loaded with its first use: their
// libraries take long to load, and few people need them.

// What a module calls its content. Null when the module is missing, since an update may take it
// away from a running program. (any thread)
const void* contentOfModule(const char* name);
Failure missingModuleFailure();
