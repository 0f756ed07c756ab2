#include "looks/FavoriteLooks.h"

#include "defaults/KXSharedPropertyList.h"
#include "files/KXFileManager.h"

#include <mutex>

namespace {

struct Favorites {
    const KXSharedPropertyList file{KXFileManager::containerDirectory() + "/FavoritePresets.plist"};
    std::mutex lock;
    QVariantMap uuids = file.read().value_or(QVariantMap());
};

} // namespace

static Favorites& favorites()
{
    static Favorites all;
    return all;
}

bool FavoriteLooks::contains(const QString& uuid)
{
    const std::lock_guard lock(favorites().lock);
    return favorites().uuids.contains(uuid);
}

void FavoriteLooks::set(const QString& uuid, bool isFavorite)
{
    const std::lock_guard lock(favorites().lock);
    QVariantMap& uuids = favorites().uuids;
    if (uuid.isEmpty() || uuids.contains(uuid) == isFavorite)
        return;
    const auto merged = favorites().file.merge({{uuid, isFavorite ? QVariant(true) : QVariant()}});
    if (merged) {
        uuids = *merged;
        return;
    }
    qWarning().noquote() << merged.error().text; // the change still holds for this run
    if (isFavorite)
        uuids[uuid] = true;
    else
        uuids.remove(uuid);
}
