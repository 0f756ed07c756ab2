#include "looks/KXWorkspaceService.h"

#include "defaults/KXUserDefaults.h"
#include "files/KXFileManager.h"
#include "processes/opening.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUuid>

using Infos = QList<QVariantMap>;
using Workspace = KXWorkspaceService::Workspace;

static constexpr char defaultKey[] = "KXDefaultWorkspaceIdentifier";

static QVariantMap infoOf(
    const QString& identifier, const QString& name, const QStringList& filters)
{
    return {{KXWorkspaceInfoIdKey, identifier}, {KXWorkspaceInfoNameKey, name},
        {KXWorkspaceInfoLayersKey, filters}};
}

static Workspace workspaceIn(const Infos& infos, const QString& identifier)
{
    for (const QVariantMap& info : infos)
        if (info[KXWorkspaceInfoIdKey] == identifier)
            return std::make_shared<KXWorkspace>(identifier,
                info[KXWorkspaceInfoNameKey].toString(),
                info[KXWorkspaceInfoLayersKey].toStringList());
    return nullptr;
}

// ---- those of the program

static Infos readBundledInfos()
{
    QFile file(appBundle().pathForResource("Workspaces", "json"));
    Infos infos;
    if (!file.open(QFile::ReadOnly))
        return infos;
    for (const QJsonValue& workspace : QJsonDocument::fromJson(file.readAll()).array()) {
        QStringList filters;
        for (const QJsonValue& filter : workspace["filters"].toArray())
            filters.append(filter.toString() + "AdjustmentLayer");
        infos.append(
            infoOf(workspace["identifier"].toString(), workspace["name"].toString(), filters));
    }
    return infos;
}

Infos KXWorkspaceService::bundleWorkspaceInfos()
{
    static const Infos infos = readBundledInfos();
    return infos;
}

Workspace KXWorkspaceService::loadBundleWorkspaceWithIdentifier(const QString& identifier)
{
    return workspaceIn(bundleWorkspaceInfos(), identifier);
}

Workspace KXWorkspaceService::loadEmptyWorkspace()
{
    return loadBundleWorkspaceWithIdentifier("empty");
}

// ---- those of the user

static QString userFolder() { return KXFileManager::containerDirectory() + "/Workspaces"; }
static QString fileOf(const QString& identifier)
{
    return userFolder() + '/' + identifier + ".plist";
}

static Infos readLocalInfos()
{
    Infos infos;
    for (const QString& path : KXFileManager::filePathsInDirectory(userFolder(), {"plist"})) {
        const Result<QVariant> stored = KXPropertyList::read(path);
        const QVariantMap info = stored ? stored->toMap() : QVariantMap();
        const QString identifier = info[KXWorkspaceInfoIdKey].toString();
        if (path == fileOf(identifier)) // else deleting it would hit another file
            infos.append(infoOf(identifier, info[KXWorkspaceInfoNameKey].toString(),
                info[KXWorkspaceInfoLayersKey].toStringList()));
    }
    std::sort(infos.begin(), infos.end(), [](const QVariantMap& a, const QVariantMap& b) {
        return a[KXWorkspaceInfoNameKey].toString().localeAwareCompare(
                   b[KXWorkspaceInfoNameKey].toString())
            < 0;
    });
    return infos;
}

static Infos& localInfos()
{
    static Infos infos = readLocalInfos();
    return infos;
}

Infos KXWorkspaceService::localWorkspaceInfos() { return localInfos(); }

void KXWorkspaceService::reloadLocalWorkspaceInfos() { localInfos() = readLocalInfos(); }

Workspace KXWorkspaceService::createWithName(const QString& name, const KXLayer::Refs& layers)
{
    QStringList filters;
    for (const KXLayer::Ref& layer : layers)
        if (!layer->isHidden() && !layer->kind().isDevelopment)
            filters.append(layer->identifier());
    return std::make_shared<KXWorkspace>(
        QUuid::createUuid().toString(QUuid::WithoutBraces), name, filters);
}

Result<> KXWorkspaceService::save(const Workspace& workspace)
{
    if (const auto made = KXFileManager::createDirectoryAtPath(userFolder()); !made)
        return made;
    const auto written = KXPropertyList::write(
        infoOf(workspace->identifier(), workspace->name(), workspace->filters()),
        fileOf(workspace->identifier()));
    reloadLocalWorkspaceInfos();
    return written;
}

Result<> KXWorkspaceService::deleteById(const QString& identifier)
{
    if (!workspaceIn(localInfos(), identifier))
        return {};
    const auto removed = KXFileManager::removeIfExistsAtPath(fileOf(identifier));
    reloadLocalWorkspaceInfos();
    return removed;
}

void KXWorkspaceService::showFolder()
{
    if (KXFileManager::createDirectoryAtPath(userFolder()))
        openFile(userFolder());
}

// ---- all

Workspace KXWorkspaceService::loadWorkspaceWithIdentifier(const QString& identifier)
{
    const Workspace bundled = loadBundleWorkspaceWithIdentifier(identifier);
    return bundled ? bundled : workspaceIn(localInfos(), identifier);
}

static bool shows(const KXLayer& layer, const QStringList& workspace)
{
    QStringList filters;
    for (const KXLayer::Ref& filter : layer.visibleLayers()) {
        const bool belongs = workspace.contains(filter->identifier());
        if (belongs)
            filters.append(filter->identifier());
        else if (!filter->kind().isDevelopment && !filter->canReset())
            return false;
    }
    return filters == workspace;
}

Workspace KXWorkspaceService::workspaceOfLayer(const KXLayer& layer)
{
    // Another one may have the same filters.
    const Workspace chosen = loadWorkspaceWithIdentifier(layer.workspaceIdentifier());
    if (chosen && shows(layer, chosen->filters()))
        return chosen;
    const bool hasFilters = std::ranges::any_of(
        layer.visibleLayers(), [](const auto& filter) { return !filter->kind().isDevelopment; });
    QVariantMap best;
    for (const QVariantMap& info : bundleWorkspaceInfos() + localInfos()) {
        const QStringList filters = info[KXWorkspaceInfoLayersKey].toStringList();
        if (filters.isEmpty() && hasFilters) // none of them would belong to it
            continue;
        const bool isBetter
            = best.isEmpty() || filters.size() > best[KXWorkspaceInfoLayersKey].toList().size();
        if (isBetter && shows(layer, filters))
            best = info;
    }
    return workspaceIn({best}, best[KXWorkspaceInfoIdKey].toString());
}

QString KXWorkspaceService::defaultWorkspaceIdentifier()
{
    const QString stored = KXUserDefaults::standardUserDefaults().stringForKey(defaultKey);
    return stored.isEmpty() ? "default" : stored;
}

void KXWorkspaceService::saveDefaultWorkspaceByIdentifier(const QString& identifier)
{
    KXUserDefaults::standardUserDefaults().setObject(identifier, defaultKey);
}

Workspace KXWorkspaceService::loadDefaultWorkspace()
{
    const Workspace chosen = loadWorkspaceWithIdentifier(defaultWorkspaceIdentifier());
    // The user may have deleted the chosen one.
    return chosen ? chosen : loadBundleWorkspaceWithIdentifier("default");
}

void KXWorkspaceService::resetToDefaultWorkspace(KXLayer& layer)
{
    layer.setWorkspace(loadDefaultWorkspace());
}
