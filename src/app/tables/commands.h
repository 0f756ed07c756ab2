#pragma once

#include "keys/KXUnicodeService.h"
#include "tables/KXMode.h"
#include "tables/KXUIMark.h"

#include <QVariant>

#include <functional>
#include <vector>

class KXDocument;

// What a command works on may come with it: a layer, a number of steps, a name.
using Reaction = std::function<void(KXDocument&, const QVariant& object)>;

using Condition = std::function<bool(KXDocument&, const QVariant& object)>;

// What the program knows of a command. Each room registers its own, at the end of the file with
// their work:
//
//   static const bool registered = registerCommands({
//       {COMMAND(KXUIIdUndo), .title = "Undo", .keys = {control('z')}, .reaction = undo},
//   });
struct Command {
    KXUIMark mark = KXUIIdNotFound;
    const char* identifier = nullptr; // the name of the mark
    const char* title = nullptr; // in menus and tool tips, to be localized
    std::vector<KXUnicodeValues> keys{}; // menus show the first one
    KXMode mode = KXModeUnknown; // of a tool: without a reaction the command chooses it
    Reaction reaction{}; // none: disabled, because nothing does it yet
    Condition isPossible{}; // where the rules allow it
    const char* hint = nullptr; // what to do first, told when its key is pressed in vain
    // Its menu item has a check mark, its button is pushed; that of a tool, while that is in use.
    std::function<bool(KXDocument&)> isOn{};
    std::function<QString(KXDocument&, const QVariant& object)> currentTitle{}; // if not the title

    bool doesSomething() const { return reaction || mode != KXModeUnknown; }
    bool canBeOn() const { return isOn || mode != KXModeUnknown; }
};

#define COMMAND(name) .mark = name, .identifier = #name

bool registerCommands(std::vector<Command> commands);
const std::vector<Command>& commands();
const Command& commandWithMark(qint64 mark); // for an unknown one the first, KXUIIdNotFound

// The document lies below those who carry commands out, so they register how.
using Executor = std::function<void(KXDocument&, qint64 mark)>;
bool registerExecutor(Executor executor);
void executeCommand(KXDocument& document, qint64 mark);

// ---- what several rooms write in their rows

// Keys as on an English keyboard.
KXUnicodeValues key(char16_t character);
KXUnicodeValues shift(char16_t character);
KXUnicodeValues control(char16_t character);
KXUnicodeValues controlShift(char16_t character);
KXUnicodeValues functionKey(int number);

bool always(KXDocument& document, const QVariant&);
