#pragma once

#include "commands/KXUIMark.h"

#include "keys/KXUnicodeService.h"

#include <vector>

// What the program knows of a command, one row each.
struct Command {
    KXUIMark mark;
    const char* identifier; // the name of the mark
    std::vector<KXUnicodeValues> keys{};
};

const std::vector<Command>& commands();
