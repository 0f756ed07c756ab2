#include "resources/modules.h"

#include "resources/KXSLocalization.h"

#include <QCoreApplication>
#include <QDir>
#include <QLibrary>

const void* contentOfModule(const char* name)
{
    const QDir folder(QCoreApplication::applicationDirPath());
    const QString file = QString(name) + ".so";
    QLibrary library(folder.filePath(folder.exists(file) ? file : "../lib/lyrafen/" + file));
    const auto* content = reinterpret_cast<const void*>(library.resolve("content"));
    if (!content)
        qWarning("%s", qUtf8Printable(library.errorString()));
    return content;
}

Failure missingModuleFailure()
{
    return {localized("A part of Lyrafen is missing. Please install it again.")};
}
