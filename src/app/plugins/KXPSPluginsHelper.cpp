#include "plugins/KXPSPluginsHelper.h"

#include "basics/isSmallFile.h"
#include "defaults/KXUserDefaults.h"
#include "files/KXFileManager.h"
#include "processes/applications.h"
#include "resources/KXBundle.h"
#include "resources/KXServiceUtils.h"

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStandardPaths>

static constexpr int mostRecent = 4;
static constexpr qint64 largestManifest = 1 << 16;

static constexpr char pathKey[] = "KXPSPluginsHelperPluginPathKey";
static constexpr char nameKey[] = "KXPSPluginsHelperPluginNameKey";
static constexpr char recentKey[] = "KXRecentPluginsInfoKey";
static constexpr char otherKey[] = "KXOtherPluginsInfoKey";

// ---- one plug-in

// Folders of this ending serve other plug-ins.
static bool isFilterPlugin(const QFileInfo& item)
{
    return item.completeBaseName().endsWith("Filter");
}

std::optional<Plugin> KXPSPluginsHelper::pluginInfoAtPath(const QString& path)
{
    const QFileInfo folder(path);
    QFile file(path + "/manifest.json");
    if (isFilterPlugin(folder) || !isSmallFile(file.fileName(), largestManifest)
        || !file.open(QFile::ReadOnly))
        return {};
    const QJsonObject manifest = QJsonDocument::fromJson(file.readAll()).object();
    const QString program = manifest["program"].toString();
    if (manifest["kind"] != "filter" || !KXFileManager::isPlainName(program)
        || !QFileInfo(path + '/' + program).isFile())
        return {};
    const QString name = manifest["name"].toString().simplified();
    return Plugin{path, name.isEmpty() ? folder.completeBaseName() : name, path + '/' + program};
}

// ---- those on the disk

// The maker's own ones belong to its programs, which have their place in the menu.
static bool isKXPlugin(const QString& fileName)
{
    static constexpr const char* words[]{
        "Zentaro", "Nearfold", "Lyrafen", "Gravane", "Pyrelle", "Stilmere", "Mendrik", "Veltrix"};
    return std::ranges::any_of(
        words, [&](const char* word) { return fileName.contains(word, Qt::CaseInsensitive); });
}

static bool hasFileName(const Plugin& plugin, const QString& name)
{
    return QFileInfo(plugin.path).fileName() == name;
}

void KXPSPluginsHelper::searchForPSPluginsAtPath(const QString& path, QList<Plugin>& result)
{
    const auto folders = QDir(path).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name);
    for (const QFileInfo& folder : folders) {
        const QString name = folder.fileName();
        if (folder.suffix() != "plugin") {
            if (!folder.isSymLink()) // it may lead back to where the search began
                searchForPSPluginsAtPath(folder.filePath(), result);
            continue;
        }
        const bool isKnown = std::ranges::any_of(
            result, [&](const Plugin& plugin) { return hasFileName(plugin, name); });
        if (const auto plugin = pluginInfoAtPath(folder.filePath());
            plugin && !isKnown && !isKXPlugin(name))
            result << *plugin;
    }
}

static QList<Plugin> foundPlugins()
{
    QStringList folders{appBundle().pathForResource("Plug-Ins")};
    folders << QStandardPaths::locateAll(
        QStandardPaths::GenericDataLocation, "lyrafen/Plug-Ins", QStandardPaths::LocateDirectory);
    QList<Plugin> plugins;
    for (const QString& folder : std::as_const(folders))
        if (!folder.isEmpty())
            KXPSPluginsHelper::searchForPSPluginsAtPath(folder, plugins);
    return plugins;
}

// ---- what the user has chosen

static QList<Plugin> storedPlugins(const char* key)
{
    QList<Plugin> plugins;
    const auto entries = KXUserDefaults::standardUserDefaults().objectForKey(key).toList();
    for (const QVariant& entry : entries)
        if (const auto plugin
            = KXPSPluginsHelper::pluginInfoAtPath(entry.toMap()[pathKey].toString()))
            plugins << *plugin;
    return plugins;
}

static void storePlugins(const QList<Plugin>& plugins, const char* key)
{
    QVariantList entries;
    for (const Plugin& plugin : plugins)
        entries << QVariantMap{{pathKey, plugin.path}, {nameKey, plugin.name}};
    KXUserDefaults::standardUserDefaults().setObject(entries, key);
}

QList<Plugin> KXPSPluginsHelper::recentPluginsInfo()
{
    return storedPlugins(recentKey).mid(0, mostRecent);
}

void KXPSPluginsHelper::saveToRecentPluginInfo(const Plugin& plugin)
{
    QList<Plugin> recent = storedPlugins(recentKey);
    const QString name = QFileInfo(plugin.path).fileName();
    recent.removeIf([&](const Plugin& known) { return hasFileName(known, name); });
    recent.prepend(plugin);
    storePlugins(recent.mid(0, mostRecent), recentKey);
}

QList<Plugin> KXPSPluginsHelper::otherPluginsInfo()
{
    static const QList<Plugin> found = foundPlugins();
    QList<Plugin> plugins = found;
    plugins.removeIf([](const Plugin& plugin) { return !QFileInfo::exists(plugin.program); });
    return plugins + storedPlugins(otherKey);
}

void KXPSPluginsHelper::saveToOtherPluginInfo(const Plugin& plugin)
{
    const auto isSame
        = [&](const Plugin& known) { return QFileInfo(known.path) == QFileInfo(plugin.path); };
    if (!std::ranges::any_of(otherPluginsInfo(), isSame))
        storePlugins(storedPlugins(otherKey) << plugin, otherKey);
}

// ---- programs that bring a plug-in

static bool isAnyInstalled(const QStringList& applications)
{
    return std::ranges::any_of(
        applications, [](const QString& name) { return !applicationPath(name).isEmpty(); });
}

static QString folderOfMaker(const QString& name)
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + '/' + name;
}

// Its versions lie side by side. The one of 2018 comes first, else the latest by name.
static QString veltrixPlugin()
{
    static const QMap<QString, QString> applications{
        {"Veltrix", "com.tarvell.veltrixNA"}, {"Veltrix2018", "com.tarvell.veltrix2018"}};
    if (!isAnyInstalled(applications.values()))
        return {};

    QStringList plugins;
    const QDir maker(folderOfMaker("Tarvell"));
    for (const QString& version : maker.entryList({"*Veltrix*"}, QDir::Dirs)) {
        if (applications.contains(version) && !isAnyInstalled({applications[version]}))
            continue;
        const QDir folder(maker.filePath(version + "/Plug-Ins"));
        for (const QString& name : folder.entryList({"*.plugin"}, QDir::Dirs))
            if (!name.contains("32") // for old machines
                && KXPSPluginsHelper::pluginInfoAtPath(folder.filePath(name)))
                plugins << folder.filePath(name);
    }
    plugins.sort();
    const auto of2018
        = std::ranges::find_if(plugins, [](const QString& path) { return path.contains("2018"); });
    return of2018 != plugins.end() ? *of2018 : plugins.value(plugins.size() - 1);
}

static QString kestrane3Plugin()
{
    QList<Plugin> plugins;
    KXPSPluginsHelper::searchForPSPluginsAtPath(
        folderOfMaker("KestraneLLC") + "/Kestrane3/Plug-Ins", plugins);
    return plugins.isEmpty() ? QString() : plugins.first().path;
}

const QList<PluginProduct>& KXPSPluginsHelper::products()
{
    static const QList<PluginProduct> products{
        {"Veltrix", "KXMenuPluginsVeltrix", veltrixPlugin},
        {"Kestrane 3", "KXMenuPluginsKestrane", kestrane3Plugin},
    };
    return products;
}

QString KXPSPluginsHelper::purchaseLink(const PluginProduct& product)
{
    return KXServiceUtils::externalProperties()[product.linkKey].toString();
}
