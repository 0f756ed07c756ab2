#pragma once

#include <QVariantMap>

inline constexpr char KXDCPNameKey[] = "KXDCPNameKey";
inline constexpr char KXDCPPathKey[] = "KXDCPPathKey";

// What new pictures of a camera start with, and are reset to.
inline constexpr char KXDefaultDCPDidChangeNotification[] = "KXDefaultDCPDidChangeNotification";

// The camera profiles among which the photographer chooses. Records hold a name to show and the
// path of the file.
class KXDCPHelper {
public:
    // Those of this camera that the computer shares among programs. Looked up once in a run.
    static QList<QVariantMap> getSystemDCPsForCameraName(const QString& name, const QString& model);
    static QString systemDCPsFolder(); // empty when there is none

    static QList<QVariantMap> userDCPs(); // as last read
    static QList<QVariantMap> reloadUserDCPs();
    static QString userDCPsFolder(); // made when missing

    // What new pictures of the camera start with: data for the parameter of the profile.
    static void setAsDefaultDcpInfo(
        const QVariantMap& info, const QString& forCameraName, const QString& model);
    static QVariantMap defaultDcpInfoForCameraName( // empty: the built-in profile
        const QString& name, const QString& model);

    // Answers the path of the copy, or an empty one. Only the last part of the name counts, with
    // or without its extension. Another profile of that name stays as it is, and the copy gets a
    // number. (any thread)
    static QString copyDcpAtPath(const QString& path, const QString& toUserFolderWithName);
};
