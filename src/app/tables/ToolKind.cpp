#include "tables/ToolKind.h"

static std::map<quint64, ToolKind>& tools()
{
    static std::map<quint64, ToolKind> registered;
    return registered;
}

bool registerTool(ToolKind kind)
{
    const quint64 mode = kind.mode;
    kind.command.mode = kind.mode;
    if (kind.command.mark != KXUIIdNotFound)
        registerCommands({kind.command});
    return tools().emplace(mode, std::move(kind)).second;
}

const ToolKind& toolOfMode(quint64 mode)
{
    static const ToolKind none{KXModeUnknown};
    const auto found = tools().find(mode);
    return found == tools().end() ? none : found->second;
}

std::vector<const ToolKind*> toolsWithButton()
{
    std::vector<const ToolKind*> found;
    for (const ModeKind& mode : modeKinds()) {
        const ToolKind& tool = toolOfMode(mode.mode);
        if (tool.picture)
            found.push_back(&tool);
    }
    return found;
}
