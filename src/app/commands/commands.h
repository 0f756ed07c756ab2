#pragma once

#include "commands/KXUIMark.h"

#include "keys/KXUnicodeService.h"

#include <QVariant>

#include <functional>
#include <vector>

class KXDocument;

// What a command works on may come with it: a layer, a number of steps, a name.
using Reaction = std::function<void(KXDocument&, const QVariant& object)>;

using Condition = std::function<bool(KXDocument&, const QVariant& object)>;

// What the program knows of a command, one row each.
struct Command {
    KXUIMark mark;
    const char* identifier; // the name of the mark
    const char* title = nullptr; // in menus and tool tips, to be localized
    std::vector<KXUnicodeValues> keys{}; // menus show the first one
    Reaction reaction{}; // none: disabled, because nothing does it yet
    Condition isPossible{}; // where the rules allow it
    std::function<bool(KXDocument&)> isOn{}; // its menu item has a check mark, its button is pushed
    std::function<QString(KXDocument&)> currentTitle{}; // in place of the title
};

const std::vector<Command>& commands();
const Command& commandWithMark(qint64 mark); // that of KXUIIdNotFound for an unknown one
