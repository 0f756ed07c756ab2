#pragma once

#include "tables/commands.h"
#include "tables/modes.h"

#include <functional>
#include <memory>

class CanvasTool;
class KXAppStateService;
class KXViewController;
class ToolBrush;
struct Canvas;
struct TouchControl;

using MakeCanvasTool = std::function<std::unique_ptr<CanvasTool>(const Canvas&)>;
using TouchItem = std::function<TouchControl(KXDocument& document)>; // makes a control

// What the program knows of a tool. Each one registers itself for its mode, at the end of its file;
// nobody else asks for that mode. What a tool leaves out, it doesn't have.
struct ToolKind {
    KXMode mode; // while which it is in use

    // Chooses it, by its key, its item in the menu and its button beside the picture, where it has
    // a picture for one. They stand in the order of the modes.
    Command command{};
    const char* picture = nullptr;

    MakeCanvasTool canvasTool{}; // none: the hand
    std::function<std::shared_ptr<KXViewController>()> strip{}; // its options, above the picture
    std::function<ToolBrush*(KXAppStateService&)> brush{}; // for keys, wheel and pen; may be null

    // Its part of the touch strip, from the left, and the news after which that looks at the tool
    // again. Left out: Reset, where it has one, and Done.
    std::function<std::vector<TouchItem>()> touchItems{};
    std::vector<const char*> touchNews{};

    using Action = std::function<void(KXDocument&)>;
    Action onReturn{}; // left out: applies the tool and goes to the hand
    Action onEscape{}; // left out: as Return, since what was done is kept
    Action onReset{}; // by Reset, and by Delete where no Apply follows
};

bool registerTool(ToolKind kind); // static const bool registered = registerTool({...});
const ToolKind& toolOfMode(quint64 mode); // an empty one for a mode without a tool
std::vector<const ToolKind*> toolsWithButton(); // in the order of the modes
