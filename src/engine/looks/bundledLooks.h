#pragma once

#include "looks/KXPresetGroup.h"

// The looks of the program itself, from the table Looks.json: filters by their short names with
// the values in which they differ from their defaults.
KXPresetGroups bundledLooks();
