#include "sharing/handingOver.h"

#include "files/replacing.h"

#include <QDateTime>
#include <QStandardPaths>
#include <QTemporaryDir>

static QString folderOfAll()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation)
        + "/lyrafen/Shared";
}

Result<QString> newFolderToHandOver()
{
    QDir().mkpath(folderOfAll());
    QTemporaryDir folder(folderOfAll() + "/XXXXXX");
    folder.setAutoRemove(false);
    if (!folder.isValid())
        return savingFailure(folderOfAll(), folder.errorString());
    return folder.path();
}

// The other program may have saved its own work there.
static QDateTime lastChange(const QFileInfo& folder)
{
    QDateTime latest = folder.lastModified();
    for (const QFileInfo& file : QDir(folder.filePath()).entryInfoList(allItems))
        latest = std::max(latest, file.lastModified());
    return latest;
}

void removeOldHandedOverFiles()
{
    const QDateTime weekAgo = QDateTime::currentDateTime().addDays(-7);
    for (const QFileInfo& folder : QDir(folderOfAll()).entryInfoList(allItems))
        if (lastChange(folder) < weekAgo)
            QDir(folder.filePath()).removeRecursively();
}
