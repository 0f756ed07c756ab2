#pragma once

#include "document/modes.h"

#include <functional>

class CanvasTool;
class KXAppStateService;
class KXDocument;
class KXViewController;
class ToolBrush;
struct Canvas;

// What the program knows of a tool. Each one registers itself for its mode, at the end of its file;
// nobody else asks for that mode. What a tool leaves out, it doesn't have.
struct ToolKind {
    KXMode mode; // while which it is in use

    std::function<std::unique_ptr<CanvasTool>(const Canvas&)> canvasTool{}; // none: the hand
    std::function<std::shared_ptr<KXViewController>()> strip{}; // its options, above the picture
    std::function<ToolBrush*(KXAppStateService&)> brush{}; // for keys, wheel and pen; may be null

    using Action = std::function<void(KXDocument&)>;
    Action onReturn{}; // left out: applies the tool and goes to the hand
    Action onEscape{}; // left out: as Return, since what was done is kept
    Action onReset{}; // by Reset, and by Delete where no Apply follows
};

bool registerTool(ToolKind kind); // static const bool registered = registerTool({...});
const ToolKind& toolOfMode(quint64 mode); // an empty one for a mode without a tool
