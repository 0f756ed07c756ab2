#include "tools/ToolKind.h"

static std::map<quint64, ToolKind>& tools()
{
    static std::map<quint64, ToolKind> registered;
    return registered;
}

bool registerTool(ToolKind kind)
{
    const quint64 mode = kind.mode;
    return tools().emplace(mode, std::move(kind)).second;
}

const ToolKind& toolOfMode(quint64 mode)
{
    static const ToolKind none{KXModeUnknown};
    const auto found = tools().find(mode);
    return found == tools().end() ? none : found->second;
}
