#pragma once

#include "basics/Result.h"
#include "layers/KXLayer.h"
#include "layers/KXWorkspace.h"

inline constexpr char KXWorkspaceInfoIdKey[] = "KXWorkspaceInfoIdKey";
inline constexpr char KXWorkspaceInfoNameKey[] = "KXWorkspaceInfoNameKey";
inline constexpr char KXWorkspaceInfoLayersKey[] = "KXWorkspaceInfoLayersKey"; // filter identifiers

// The store of workspaces: those that come with the program, whose names are keys of texts, and
// those of the user, one file each.
class KXWorkspaceService {
public:
    using Workspace = std::shared_ptr<KXWorkspace>;

    static QList<QVariantMap> bundleWorkspaceInfos(); // in the order of the menu; any thread
    static QList<QVariantMap> localWorkspaceInfos(); // by name
    static void reloadLocalWorkspaceInfos();

    // Null when there is none.
    static Workspace loadWorkspaceWithIdentifier(const QString& identifier);
    static Workspace loadBundleWorkspaceWithIdentifier(const QString& identifier); // any thread
    static Workspace loadDefaultWorkspace(); // what a new picture starts with
    static Workspace loadEmptyWorkspace();

    // The one whose filters the layer shows, besides others that the user has changed. Null when
    // there is none.
    static Workspace workspaceOfLayer(const KXLayer& layer);

    // Of the visible ones of these filters; not yet stored.
    static Workspace createWithName(const QString& name, const KXLayer::Refs& layers);
    static Result<> save(const Workspace& workspace);
    static Result<> deleteById(const QString& identifier);

    static QString defaultWorkspaceIdentifier();
    static void saveDefaultWorkspaceByIdentifier(const QString& identifier);
    static void resetToDefaultWorkspace(KXLayer& layer);

    static void showFolder(); // of the user's workspaces, in the file manager
};
