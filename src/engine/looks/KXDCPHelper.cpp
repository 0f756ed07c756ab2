#include "looks/KXDCPHelper.h"

#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"

#include <QFileInfo>

QString KXDCPHelper::userDCPsFolder()
{
    return KXFileManager::containerDirectory() + "/CameraProfiles";
}

QString KXDCPHelper::copyDcpAtPath(const QString& path, const QString& toUserFolderWithName)
{
    const QFileInfo name(toUserFolderWithName.section('/', -1).section('\\', -1));
    const QByteArray contents = KXFileWrapper::fileAtPath(path).contents();
    if (contents.isEmpty() || !KXFileManager::isPlainName(name.fileName())
        || !KXFileManager::createDirectoryAtPath(userDCPsFolder()))
        return {};
    const QString stem = userDCPsFolder() + '/' + name.completeBaseName();
    QString copy = stem + ".dcp";
    for (int number = 2; QFileInfo::exists(copy); ++number) {
        if (KXFileWrapper::fileAtPath(copy).contents() == contents)
            return copy;
        copy = QString("%1 %2.dcp").arg(stem).arg(number);
    }
    return KXFileWrapper::regularFile(contents).writeToPath(copy) ? copy : QString();
}
