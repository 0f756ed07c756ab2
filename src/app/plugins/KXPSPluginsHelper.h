#pragma once

#include <QList>
#include <QString>

#include <optional>

// A filter of another maker: a folder NAME.plugin with a manifest and a program.
struct Plugin {
    QString path, name;
    QString program; // its path
};

// A program that brings its own plug-in.
struct PluginProduct {
    const char* name;
    const char* linkKey; // of the page where one gets it
    QString (*pluginPath)(); // empty while it isn't installed
};

// Knows which plug-ins there are.
class KXPSPluginsHelper {
public:
    static std::optional<Plugin> pluginInfoAtPath(const QString& path); // nothing for other items
    // Adds those in a folder and below it whose file names aren't there yet.
    static void searchForPSPluginsAtPath(const QString& path, QList<Plugin>& result);

    // Both lists leave out what has been removed from the disk.
    static QList<Plugin> recentPluginsInfo(); // the latest first, at most 4
    static QList<Plugin> otherPluginsInfo(); // found when first asked, then those of the user
    static void saveToRecentPluginInfo(const Plugin& plugin);
    static void saveToOtherPluginInfo(const Plugin& plugin);

    static const QList<PluginProduct>& products();
    static QString purchaseLink(const PluginProduct& product); // empty without one
};
