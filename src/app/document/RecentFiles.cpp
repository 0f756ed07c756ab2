#include "document/RecentFiles.h"

#include "defaults/KXUserDefaults.h"
#include "files/recentlyUsed.h"

#include <QFileInfo>

static constexpr char key[] = "KXRecentDocuments";
static constexpr int maximum = 10;

static QStringList storedPaths()
{
    KXUserDefaults& defaults = KXUserDefaults::standardUserDefaults();
    defaults.synchronize(); // another copy may have opened something since
    return defaults.objectForKey(key).toStringList();
}

static void store(const QVariant& paths)
{
    KXUserDefaults::standardUserDefaults().setObject(paths, key);
    KXUserDefaults::standardUserDefaults().synchronize();
}

void RecentFiles::noteNewRecentDocumentURL(const QUrl& url)
{
    const QString path = url.toLocalFile();
    if (path.isEmpty())
        return;
    QStringList paths = storedPaths();
    paths.removeAll(path);
    paths.prepend(path);
    store(paths.mid(0, maximum));
    addToRecentlyUsed(path);
}

QList<QUrl> RecentFiles::recentDocumentURLs() const
{
    QList<QUrl> urls;
    for (const QString& path : storedPaths())
        if (QFileInfo::exists(path))
            urls.append(QUrl::fromLocalFile(path));
    return urls;
}

void RecentFiles::clearRecentDocuments()
{
    removeFromRecentlyUsed(storedPaths());
    store({});
}
