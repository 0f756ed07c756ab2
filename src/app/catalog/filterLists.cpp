#include "catalog/filterLists.h"

#include "files/KXFileManager.h"
#include "layers/filters.h"
#include "propertylists/KXPropertyList.h"

static constexpr char favorites[] = "Favorites", recents[] = "Recents";
static constexpr int mostRecent = 15;

static QString plistPathForName(const QString& name)
{
    const QString folder = KXFileManager::containerDirectory() + '/' + name;
    return folder + '/' + name + ".plist";
}

static QStringList storedFilters(const char* list)
{
    const auto stored = KXPropertyList::read(plistPathForName(list));
    QStringList identifiers;
    for (const QVariant& record : stored ? stored->toList() : QVariantList())
        if (const QString identifier = record.toMap()["Identifier"].toString();
            filterKind(identifier) && !identifiers.contains(identifier))
            identifiers << identifier;
    return identifiers;
}

// Without room on the disk the list stays as it was.
static void store(const QStringList& identifiers, const char* list)
{
    QVariantList records;
    for (const QString& identifier : identifiers)
        records << QVariantMap{{"Identifier", identifier}, {"Name", filterKind(identifier)->name}};
    const QString path = plistPathForName(list);
    const auto folder = KXFileManager::createDirectoryAtPath(QFileInfo(path).path());
    const auto written = folder ? KXPropertyList::write(records, path) : folder;
    if (!written)
        qWarning().noquote() << "A list of filters isn't kept:" << written.error().text;
}

QStringList favoriteFilters() { return storedFilters(favorites); }

void setFavoriteFilter(const QString& identifier, bool isFavorite)
{
    QStringList filters = favoriteFilters();
    filters.removeAll(identifier);
    if (isFavorite)
        filters << identifier;
    store(filters, favorites);
}

QStringList recentFilters() { return storedFilters(recents); }

void addRecentFilter(const QString& identifier)
{
    QStringList filters = recentFilters();
    filters.removeAll(identifier);
    filters.prepend(identifier);
    store(filters.mid(0, mostRecent), recents);
}
