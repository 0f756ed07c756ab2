#include "looks/KXPresetService.h"

#include "files/KXFileManager.h"
#include "lists/KXPropertyList.h"
#include "looks/FavoriteLooks.h"
#include "looks/KXPresetConstants.h"
#include "looks/LookPack.h"
#include "looks/bundledLooks.h"
#include "notifications/KXNotification.h"
#include "processes/opening.h"

#include <QDir>
#include <QSet>
#include <QTemporaryDir>
#include <QUuid>

#include <algorithm>

namespace {

struct Store {
    using Group = KXPresetService::Group;

    static Store& shared()
    {
        static Store store;
        return store;
    }

    KXPresetGroups groups();
    bool isOfProgram(const QString& group) const;

    const KXPresetGroups bundled = bundledLooks();
    const Group user
        = std::make_shared<KXPresetGroup>(userGroupIdentifier, KXPresetGroup::userFolder());
    const QString folder = QFileInfo(KXPresetGroup::userFolder()).path();

private:
    std::mutex m_lock;
    std::map<QString, Group> m_packs; // by name of their folder
};

} // namespace

bool Store::isOfProgram(const QString& group) const
{
    return group == userGroupIdentifier
        || std::any_of(bundled.begin(), bundled.end(),
            [&](const Group& own) { return own->identifier() == group; });
}

KXPresetGroups Store::groups()
{
    const std::lock_guard lock(m_lock);
    std::map<QString, Group> packs;
    KXPresetGroups all;
    for (const QFileInfo& pack : QDir(folder).entryInfoList(
             QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks, QDir::Time)) {
        const QString name = pack.fileName();
        if (isOfProgram(name))
            continue;
        const auto known = m_packs.find(name);
        packs[name] = known == m_packs.end()
            ? std::make_shared<KXPresetGroup>(name, pack.filePath())
            : known->second;
        all.push_back(packs[name]);
    }
    m_packs = std::move(packs);
    all.insert(all.end(), bundled.begin(), bundled.end());
    all.push_back(user);
    return all;
}

static KXPresetService::Group groupWithIdentifier(const QString& identifier)
{
    const KXPresetGroups groups = Store::shared().groups();
    const auto found = std::find_if(groups.begin(), groups.end(),
        [&](const auto& group) { return group->identifier() == identifier; });
    return found == groups.end() ? nullptr : *found;
}

static LookFolder* folderOf(const KXPresetService::Group& group)
{
    return group ? group->folder() : nullptr;
}

template <class T> static bool succeeded(const Result<T>& result)
{
    if (!result)
        qWarning().noquote() << result.error().text;
    return result.has_value();
}

KXPresetGroups KXPresetService::loadGroups() { return Store::shared().groups(); }

KXPresets KXPresetService::allPresets()
{
    KXPresets all;
    for (const Group& group : loadGroups()) {
        const KXPresets presets = group->loadPresets();
        all.insert(all.end(), presets.begin(), presets.end());
    }
    return all;
}

KXPresets KXPresetService::loadPresetsFromGroupIdentifier(const QString& identifier)
{
    const Group group = groupWithIdentifier(identifier);
    return group ? group->loadPresets() : KXPresets();
}

KXPresetService::Preset KXPresetService::extractPresetWithUUID(const QString& uuid)
{
    const KXPresets all = allPresets();
    const auto found = std::find_if(all.begin(), all.end(),
        [&](const Preset& preset) { return preset->isAssociatedWithUUID(uuid); });
    return found == all.end() ? nullptr : *found;
}

KXPresets KXPresetService::sortedPresetsByName(KXPresets presets)
{
    sortByName(presets);
    return presets;
}

KXPresets KXPresetService::sortedPresetsByDefault(KXPresets presets)
{
    std::map<Preset, size_t> places;
    for (const Preset& preset : allPresets())
        places.emplace(preset, places.size());
    const auto place = [&](const Preset& preset) {
        const auto found = places.find(preset);
        return found == places.end() ? places.size() : found->second;
    };
    std::stable_sort(presets.begin(), presets.end(),
        [&](const Preset& a, const Preset& b) { return place(a) < place(b); });
    return presets;
}

bool KXPresetService::isPresetNameAlreadyTaken(const QString& name)
{
    return Store::shared().user->folder()->isTaken(name);
}

static QString nameIn(const QString& identifier)
{
    const QString extension = '.' + KXPresetConstants::presetFileExtension();
    return identifier.endsWith(extension, Qt::CaseInsensitive)
        ? identifier.chopped(extension.size())
        : identifier;
}

static QString add(const KXPresetService::Group& group, const QString& name, const Look& look)
{
    LookFolder* folder = folderOf(group);
    const auto added = folder ? folder->add(name, look) : Result<KXPresetService::Preset>(nullptr);
    if (!succeeded(added) || !*added)
        return {};
    postNotificationName(kKXAddPresetNotification, *added, *added);
    group->notifyAboutContents();
    return look.uuid;
}

static QString newUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

QString KXPresetService::createPresetWithDic(const QVariantMap& dictionary, const QString& atPath)
{
    const QString folder = atPath.isEmpty() ? KXPresetGroup::userFolder() : QDir::cleanPath(atPath);
    const bool isInStore = QFileInfo(folder).path() == Store::shared().folder;
    const Group group = isInStore ? groupWithIdentifier(QFileInfo(folder).fileName()) : nullptr;
    return add(
        group, nameIn(dictionary[kKXPresetIdentifierKey].toString()), {newUUID(), 1, dictionary});
}

bool KXPresetService::updatePreset(const Preset& preset)
{
    const Group group = preset ? groupWithIdentifier(preset->groupIdentifier()) : nullptr;
    if (!folderOf(group) || !succeeded(group->folder()->store(*preset)))
        return false;
    group->notifyAboutContents();
    return true;
}

bool KXPresetService::updatePreset(const Preset& preset, const QString& withNewName)
{
    const Group group = preset ? groupWithIdentifier(preset->groupIdentifier()) : nullptr;
    if (!folderOf(group) || !succeeded(group->folder()->rename(*preset, withNewName)))
        return false;
    group->notifyAboutContents();
    return true;
}

void KXPresetService::setFavorite(bool isFavorite, const QString& forPresetUUID)
{
    FavoriteLooks::set(forPresetUUID, isFavorite);
}

bool KXPresetService::deletePreset(const Preset& preset)
{
    const Group group = preset ? groupWithIdentifier(preset->groupIdentifier()) : nullptr;
    if (!folderOf(group) || !succeeded(group->folder()->remove(*preset)))
        return false;
    postNotificationName(kKXRemovePresetNotification, preset, preset);
    group->notifyAboutContents();
    return true;
}

bool KXPresetService::deleteGroup(const Group& group)
{
    if (!group || group->path().isEmpty()
        || !succeeded(KXFileManager::removeIfExistsAtPath(group->path())))
        return false;
    Store::shared().user->notifyAboutContents();
    return true;
}

bool KXPresetService::importPresetWithPath(const QString& path)
{
    const QFileInfo file(path);
    if (!KXPresetConstants::allowedPresetFileExtensions().contains(
            file.suffix(), Qt::CaseInsensitive))
        return false;
    const QTemporaryDir files(KXFileManager::temporaryDirectory() + "/look-XXXXXX");
    Result<Look> look = readLook(path, files.path());
    if (!succeeded(look))
        return false;
    if (look->uuid.isEmpty() || extractPresetWithUUID(look->uuid))
        look->uuid = newUUID();
    QString name = file.completeBaseName();
    for (int number = 2; isPresetNameAlreadyTaken(name); ++number)
        name = QString("%1 %2").arg(file.completeBaseName()).arg(number);
    return !add(Store::shared().user, name, *look).isEmpty();
}

// Documents and favorites know looks by their UUID, so each has its own, also through an update.
static void separate(LookPack& pack)
{
    QSet<QString> taken;
    for (const auto& preset : KXPresetService::allPresets())
        if (preset->groupIdentifier() != pack.name || !pack.looks.contains(preset->identifier()))
            taken << preset->uuid();
    for (auto& [name, look] : pack.looks) {
        if (look.uuid.isEmpty() || taken.contains(look.uuid))
            look.uuid = newUUID();
        taken << look.uuid;
    }
}

bool KXPresetService::addPresetPackWithContentOfURL(const QUrl& url)
{
    const QString path = url.toLocalFile();
    if (!KXPresetConstants::isAllowedPresetPackFileExtension(QFileInfo(path).suffix()))
        return false;
    const QTemporaryDir files(KXFileManager::temporaryDirectory() + "/look-XXXXXX");
    Result<LookPack> pack = readLookPack(path, files.path());
    if (!succeeded(pack))
        return false;
    Store& store = Store::shared();
    if (store.isOfProgram(pack->name))
        pack->name += " 2";
    separate(*pack);
    if (!succeeded(writeLookPack(*pack, store.folder + '/' + pack->name)))
        return false;
    groupWithIdentifier(pack->name)->notifyAboutContents();
    store.user->notifyAboutContents();
    return true;
}

void KXPresetService::showFolder()
{
    QDir().mkpath(KXPresetGroup::userFolder());
    openFile(KXPresetGroup::userFolder());
}

void KXPresetService::showInFinderPreset(const Preset& preset)
{
    if (preset)
        selectFile(preset->path());
}

bool KXPresetService::storePresetsInfoToPath(const QString& path)
{
    QVariantList groups;
    for (const Group& group : loadGroups()) {
        QVariantList presets;
        for (const Preset& preset : group->loadPresets())
            presets << QVariantMap{{"Name", preset->name()}, {"UUID", preset->uuid()}};
        groups << QVariantMap{{"GroupName", group->name()}, {"Presets", presets}};
    }
    return succeeded(KXPropertyList::write(groups, path));
}
