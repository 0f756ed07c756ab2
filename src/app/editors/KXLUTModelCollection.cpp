#include "editors/KXLUTModelCollection.h"

#include "files/KXFileManager.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"

#include <QDir>

static constexpr char pathsKey[] = "KXLUTMappingRecentLutPathsKey",
                      folderKey[] = "KXLUTMappingParamDirURLKey";
static constexpr int mostRecent = 5;

static QString listPath() { return KXFileManager::containerDirectory() + "/recentLuts.plist"; }

static QVariantMap stored()
{
    const auto list = KXPropertyList::read(listPath());
    return list ? list->toMap() : QVariantMap();
}

// Without room on the disk the list stays as it was.
static void store(const char* key, const QVariant& value)
{
    QVariantMap list = stored();
    list[key] = value;
    if (const auto written = KXPropertyList::write(list, listPath()); !written)
        qWarning().noquote() << "Recent lookup tables aren't kept:" << written.error().text;
}

QStringList KXLUTModelCollection::bundleLutPaths()
{
    const QDir folder(resourcesBundle().pathForResource("DefaultLUTs"));
    QStringList paths;
    for (const QString& name : folder.entryList(QDir::Files, QDir::Name))
        paths << folder.filePath(name);
    return paths;
}

QStringList KXLUTModelCollection::recentLutPaths()
{
    QStringList paths = stored()[pathsKey].toStringList();
    paths.removeIf([](const QString& path) { return !QFile::exists(path); });
    return paths;
}

void KXLUTModelCollection::addRecentLutPath(const QString& path)
{
    if (bundleLutPaths().contains(path))
        return;
    QStringList paths = recentLutPaths();
    paths.removeAll(path);
    paths.prepend(path);
    store(pathsKey, paths.mid(0, mostRecent));
}

QString KXLUTModelCollection::lastFolder() { return stored()[folderKey].toString(); }

void KXLUTModelCollection::setLastFolder(const QString& folder) { store(folderKey, folder); }
