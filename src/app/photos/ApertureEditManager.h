#pragma once

#include <QStringList>
#include <QVariantMap>

class QWidget;

// A photo library that lets a plug-in edit the selected pictures, as the plug-in knows it. A
// version is one state of a picture: "kExportKeyUniqueID" names it,
// "kExportKeyReferencedMasterPath" is the photograph of which it was made.
class ApertureEditManager {
public:
    virtual ~ApertureEditManager() = default;

    virtual QStringList selectedVersionIds() = 0;
    virtual bool canImport() = 0; // else the first editable file is edited in place

    // Copies that the plug-in may change.
    virtual QList<QVariantMap> editableVersionsOfVersions(
        const QStringList& versions, bool stackWithOriginal)
        = 0;
    virtual QString pathOfEditableFileForVersion(const QString& version) = 0;
    virtual void deleteVersions(const QStringList& versions) = 0;

    // Answers by one of the plug-in's two functions.
    virtual void importImageAtPath(
        const QString& path, bool referenced, const QStringList& stackWithVersions)
        = 0;

    // One of them ends the work of the plug-in.
    virtual void endEditSession() = 0;
    virtual void cancelEditSession() = 0;
};

// The plug-in, as the library knows it.
class ApertureEditPlugIn {
public:
    virtual ~ApertureEditPlugIn() = default;

    virtual QWidget* editWindow() = 0; // shown meanwhile; stays the plug-in's
    virtual void beginEditSession() = 0;
    virtual void didImportImageAtPath(const QString& path, const QString& version) = 0;
    virtual void didNotImportImageAtPath(const QString& path, const QString& error) = 0;
};
