#pragma once

#include "commands/KXUIMark.h"

#include "keys/KXUnicodeService.h"

#include <QVariant>

#include <functional>
#include <vector>

class KXDocument;

// What the program knows of a command, one row each.
struct Command {
    KXUIMark mark;
    const char* identifier; // the name of the mark
    std::vector<KXUnicodeValues> keys{};
    std::function<void(KXDocument&, const QVariant& object)> reaction{}; // none: does nothing yet
    std::function<bool(KXDocument&)> isPossible{}; // asked where the rules allow it
};

const std::vector<Command>& commands();
