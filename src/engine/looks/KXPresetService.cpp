#include "looks/KXPresetService.h"

#include "files/KXFileManager.h"
#include "lists/KXPropertyList.h"
#include "looks/FavoriteLooks.h"
#include "looks/KXPresetConstants.h"
#include "looks/LookPack.h"
#include "looks/bundledLooks.h"
#include "notifications/KXNotification.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"

#include <QDir>
#include <QSet>
#include <QTemporaryDir>
#include <QUuid>

#include <algorithm>

using Preset = KXPresetService::Preset;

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

// Of the user's looks or of a pack: only there anything can change.
static Result<KXPresetService::Group> editableGroup(const QString& identifier)
{
    const KXPresetService::Group group = groupWithIdentifier(identifier);
    if (group && group->folder())
        return group;
    return Failure{localized("The looks of “%1” can't be changed.").arg(identifier)};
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

static Result<KXPresetService::Preset> add(
    const KXPresetService::Group& group, const QString& name, const Look& look)
{
    const auto added = group->folder()->add(name, look);
    if (added) {
        postNotificationName(kKXAddPresetNotification, *added, *added);
        group->notifyAboutContents();
    }
    return added;
}

static QString newUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

Result<Preset> KXPresetService::createPresetWithDic(
    const QVariantMap& dictionary, const QString& atPath, double amount)
{
    const QString folder = atPath.isEmpty() ? KXPresetGroup::userFolder() : QDir::cleanPath(atPath);
    const bool isInStore = QFileInfo(folder).path() == Store::shared().folder;
    const auto group = editableGroup(isInStore ? QFileInfo(folder).fileName() : folder);
    if (!group)
        return group.error();
    const QString name = nameIn(dictionary[kKXPresetIdentifierKey].toString());
    return add(*group, name, {newUUID(), amount, dictionary});
}

static Result<> change(const Preset& preset, const std::function<Result<>(LookFolder&)>& step)
{
    const auto group = editableGroup(preset->groupIdentifier());
    if (!group)
        return group.error();
    const Result<> changed = step(*(*group)->folder());
    if (changed)
        (*group)->notifyAboutContents();
    return changed;
}

Result<> KXPresetService::updatePreset(const Preset& preset)
{
    return change(preset, [&](LookFolder& folder) { return folder.store(*preset); });
}

Result<> KXPresetService::updatePreset(const Preset& preset, const QString& withNewName)
{
    return change(preset, [&](LookFolder& folder) { return folder.rename(*preset, withNewName); });
}

void KXPresetService::setFavorite(bool isFavorite, const QString& forPresetUUID)
{
    FavoriteLooks::set(forPresetUUID, isFavorite);
}

Result<> KXPresetService::deletePreset(const Preset& preset)
{
    return change(preset, [&](LookFolder& folder) {
        const Result<> removed = folder.remove(*preset);
        if (removed)
            postNotificationName(kKXRemovePresetNotification, preset, preset);
        return removed;
    });
}

Result<> KXPresetService::deleteGroup(const Group& group)
{
    if (group->path().isEmpty())
        return Failure{localized("The looks of “%1” can't be changed.").arg(group->name())};
    const Result<> removed = KXFileManager::removeIfExistsAtPath(group->path());
    if (removed)
        Store::shared().user->notifyAboutContents();
    return removed;
}

static Failure unknownKind(const QString& path)
{
    return {localized("“%1” is damaged or holds no look.").arg(path)};
}

Result<> KXPresetService::importPresetWithPath(const QString& path)
{
    const QFileInfo file(path);
    if (!KXPresetConstants::allowedPresetFileExtensions().contains(
            file.suffix(), Qt::CaseInsensitive))
        return unknownKind(path);
    const QTemporaryDir files(KXFileManager::temporaryDirectory() + "/look-XXXXXX");
    Result<Look> look = readLook(path, files.path());
    if (!look)
        return look.error();
    if (look->uuid.isEmpty() || extractPresetWithUUID(look->uuid))
        look->uuid = newUUID();
    QString name = file.completeBaseName();
    for (int number = 2; isPresetNameAlreadyTaken(name); ++number)
        name = QString("%1 %2").arg(file.completeBaseName()).arg(number);
    const auto added = add(Store::shared().user, name, *look);
    return added ? Result<>() : added.error();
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

Result<> KXPresetService::addPresetPackWithContentOfURL(const QUrl& url)
{
    const QString path = url.toLocalFile();
    if (!KXPresetConstants::isAllowedPresetPackFileExtension(QFileInfo(path).suffix()))
        return unknownKind(path);
    const QTemporaryDir files(KXFileManager::temporaryDirectory() + "/look-XXXXXX");
    Result<LookPack> pack = readLookPack(path, files.path());
    if (!pack)
        return pack.error();
    Store& store = Store::shared();
    if (store.isOfProgram(pack->name))
        pack->name += " 2";
    separate(*pack);
    const QString folder = store.folder + '/' + pack->name;
    if (QFileInfo(folder).isSymLink()) // the store lists none, and the pack would go elsewhere
        return Failure{localized("“%1” is a link.").arg(folder)};
    if (const auto written = writeLookPack(*pack, folder); !written)
        return written;
    groupWithIdentifier(pack->name)->notifyAboutContents();
    store.user->notifyAboutContents();
    return {};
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
    const Result<> written = KXPropertyList::write(groups, path);
    if (!written)
        qWarning().noquote() << written.error().text;
    return written.has_value();
}
