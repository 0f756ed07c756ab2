#include "processes/desktopPrograms.h"

#include "resources/modules.h"

static const DesktopModule& desktop()
{
    static const DesktopModule noModule{
        [](const QString&) { return QList<DesktopProgram>(); },
        [] { return false; },
        [](const QString&, const QStringList&) { return false; },
    };
    static const auto* loaded = static_cast<const DesktopModule*>(contentOfModule("desktop"));
    return loaded ? *loaded : noModule;
}

QList<DesktopProgram> programsForMimeType(const QString& type)
{
    return desktop().programsForMimeType(type);
}

bool hasMailProgram() { return desktop().hasMailProgram(); }

bool openWithProgram(const QString& identifier, const QStringList& paths)
{
    return desktop().openWithProgram(identifier, paths);
}
