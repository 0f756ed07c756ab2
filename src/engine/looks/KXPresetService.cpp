#include "looks/KXPresetService.h"

#include "files/KXFileManager.h"
#include "files/freeName.h"
#include "looks/FavoriteLooks.h"
#include "looks/KXPresetConstants.h"
#include "looks/LookPack.h"
#include "looks/bundledLooks.h"
#include "notifications/KXNotification.h"
#include "processes/opening.h"
#include "propertylists/KXPropertyList.h"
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

static void tellAdded(const KXPresetService::Group& group, const Preset& preset)
{
    postNotificationName(kKXAddPresetNotification, preset, preset);
    group->notifyAboutContents();
}

static QString newUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

Result<Preset> KXPresetService::createPresetWithDic(const QVariantMap& dictionary, double amount)
{
    const Group& user = Store::shared().user;
    const QString name = nameIn(dictionary[kKXPresetIdentifierKey].toString());
    const auto added = user->folder()->add(name, {newUUID(), amount, dictionary});
    if (added)
        tellAdded(user, *added);
    return added;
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

static Result<Preset> addFromOutside(const QString& path, Look look)
{
    if (look.uuid.isEmpty() || KXPresetService::extractPresetWithUUID(look.uuid))
        look.uuid = newUUID();
    const QString name
        = freeName(QFileInfo(path).completeBaseName(), &KXPresetService::isPresetNameAlreadyTaken);
    return Store::shared().user->folder()->add(name, look);
}

FailedLooks KXPresetService::importPresetsWithPaths(const QStringList& paths)
{
    const QTemporaryDir files(KXFileManager::temporaryDirectory() + "/look-XXXXXX");
    const std::vector<Result<Look>> looks = readLooks(paths, files.path());
    FailedLooks failed;
    Preset first;
    for (qsizetype i = 0; i < paths.size(); ++i) {
        const auto added = looks[i] ? addFromOutside(paths[i], *looks[i]) : looks[i].error();
        if (!added)
            failed[paths[i]] = added.error().text;
        else if (!first)
            first = *added;
    }
    if (first)
        tellAdded(Store::shared().user, first);
    return failed;
}

// Documents and favorites know looks by their UUID, so each has its own, also through an update.
static void separate(LookPack& pack)
{
    QSet<QString> taken;
    for (const auto& preset : KXPresetService::allPresets())
        if (preset->groupIdentifier() != pack.name || !pack.looks.contains(preset->identifier()))
            taken << preset->uuid();
    for (auto& [name, look] : pack.looks) {
        if (look.uuid.isEmpty())
            look.uuid = uuidOfLook(pack.name, name);
        if (taken.contains(look.uuid))
            look.uuid = newUUID();
        taken << look.uuid;
    }
}

Result<FailedLooks> KXPresetService::addPresetPackWithContentOfURL(const QUrl& url)
{
    const QTemporaryDir files(KXFileManager::temporaryDirectory() + "/look-XXXXXX");
    Result<LookPack> pack = readLookPack(url.toLocalFile(), files.path());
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
        return written.error();
    if (const Group group = groupWithIdentifier(pack->name)) {
        const KXPresets looks = group->loadPresets();
        if (!looks.empty())
            tellAdded(group, looks.front());
    }
    store.user->notifyAboutContents();
    return pack->failed;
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
