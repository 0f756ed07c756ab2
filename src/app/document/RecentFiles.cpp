#include "document/RecentFiles.h"

#include "defaults/KXUserDefaults.h"
#include "files/recentlyUsed.h"
#include "files/urls.h"

#include <QFileInfo>

static constexpr char entriesKey[] = "KXRecentDocuments";
static constexpr int maximum = 10;

// Each entry is the path that names it, followed by those of the exposures. A path alone is a text.
static QVariantList storedEntries()
{
    KXUserDefaults& defaults = KXUserDefaults::standardUserDefaults();
    defaults.synchronize(); // another copy may have opened something since
    return defaults.objectForKey(entriesKey).toList();
}

static void store(const QVariantList& entries)
{
    KXUserDefaults::standardUserDefaults().setObject(entries, entriesKey);
    KXUserDefaults::standardUserDefaults().synchronize();
}

static QStringList existing(QStringList paths)
{
    paths.removeIf([](const QString& path) { return !QFileInfo::exists(path); });
    return paths;
}

void RecentFiles::note(const Entry& entry)
{
    const QString path = entry.url.toLocalFile();
    if (path.isEmpty())
        return;
    const QVariant noted = entry.exposures.isEmpty()
        ? QVariant(path)
        : QVariant(QStringList{path} + pathsArray(entry.exposures));
    QVariantList entries = storedEntries();
    entries.removeIf(
        [&](const QVariant& each) { return each.toStringList() == noted.toStringList(); });
    entries.prepend(noted);
    store(entries.mid(0, maximum));
    addToRecentlyUsed(path);
}

bool RecentFiles::isEmpty() const { return storedEntries().isEmpty(); }

QList<RecentFiles::Entry> RecentFiles::entries() const
{
    QList<Entry> entries;
    for (const QVariant& stored : storedEntries()) {
        const QStringList paths = stored.toStringList();
        if (QFileInfo::exists(paths.value(0)))
            entries << Entry{urlOfPath(paths[0]), URLsArray(existing(paths.mid(1)))};
    }
    return entries;
}

void RecentFiles::clear()
{
    QStringList paths;
    for (const QVariant& entry : storedEntries())
        paths << entry.toStringList().value(0);
    removeFromRecentlyUsed(paths);
    store({});
}
