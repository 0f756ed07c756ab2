#pragma once

#include "tables/KXMode.h"

#include <QFlags>

#include <vector>

// What modes have in common. A set of families is written ModeFamily::Hand | ModeFamily::Mask.
enum class ModeFamily {
    Waiting = 1, // there is nothing to work on yet, or not now
    Hand = 2,
    Mask = 4, // the mask of the edited layer is drawn
    Tool = 8, // works until Apply or Cancel, without the panels
    Effect = 16, // a filter's control on the canvas, on top of the mode before
    Lens = 32, // a panel over the filters
};
Q_DECLARE_FLAGS(ModeFamilies, ModeFamily)
Q_DECLARE_OPERATORS_FOR_FLAGS(ModeFamilies)

struct ModeKind {
    quint64 mode;
    const char* name; // as rules and logs know it
    ModeFamily family;
};

const std::vector<ModeKind>& modeKinds(); // tools in the order of their buttons
bool belongsTo(quint64 mode, ModeFamilies families); // an unknown number: to none
