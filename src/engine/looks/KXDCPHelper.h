#pragma once

#include <QString>

// Camera profiles of the user.
class KXDCPHelper {
public:
    static QString userDCPsFolder();

    // The path of a copy in the user's folder, empty when there is none. Of the name only its last
    // part counts; another file of that name stays, and the copy gets a number. Any thread.
    static QString copyDcpAtPath(const QString& path, const QString& toUserFolderWithName);
};
