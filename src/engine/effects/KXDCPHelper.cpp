#include "effects/KXDCPHelper.h"

#include "basics/isSmallFile.h"
#include "defaults/KXUserDefaults.h"
#include "effects/CameraProfile.h"
#include "effects/DataType.h"
#include "files/KXFileManager.h"
#include "light/TaggedNumbers.h"
#include "notifications/KXNotification.h"

#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>

#include <map>
#include <mutex>

using Records = QList<QVariantMap>;

static constexpr char defaultsKey[] = "KXDefaultCameraProfiles"; // by camera

static QString cameraFrom(const QString& name, const QString& model)
{
    const bool isWhole = model.startsWith(name, Qt::CaseInsensitive); // many begin with their maker
    return (isWhole ? model : name + ' ' + model).trimmed().toLower();
}

static QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return isSmallFile(path, CameraProfile::largestFile) && file.open(QFile::ReadOnly)
        ? file.readAll()
        : QByteArray();
}

static QVariantMap recordOf(const QString& path)
{
    return {{KXDCPNameKey, QFileInfo(path).completeBaseName()}, {KXDCPPathKey, path}};
}

// ---- those of the computer

QString KXDCPHelper::systemDCPsFolder()
{
    return QStandardPaths::locate(
        QStandardPaths::GenericDataLocation, "color/dcp", QStandardPaths::LocateDirectory);
}

static QString cameraOf(const QString& path)
{
    constexpr int uniqueCameraModel = 50708;
    QString camera;
    if (const auto profile = TaggedNumbers::read(contentOf(path)))
        for (const float letter : (*profile)[uniqueCameraModel])
            if (letter != 0)
                camera += QLatin1Char(char(letter));
    return camera.toLower();
}

Records KXDCPHelper::getSystemDCPsForCameraName(const QString& name, const QString& model)
{
    static std::map<QString, Records> known; // a system may hold thousands
    const QString camera = cameraFrom(name, model);
    if (const auto found = known.find(camera); found != known.end())
        return found->second;
    Records& records = known[camera];
    const QString folder = systemDCPsFolder();
    if (!folder.isEmpty())
        for (const QString& path : KXFileManager::filePathsInDirectory(folder, {"dcp"}))
            if (cameraOf(path) == camera)
                records.append(recordOf(path));
    return records;
}

// ---- those of the user

QString KXDCPHelper::userDCPsFolder()
{
    const QString folder = KXFileManager::containerDirectory() + "/CameraProfiles";
    return KXFileManager::createDirectoryAtPath(folder) ? folder : QString();
}

static Records readUserRecords()
{
    Records records;
    for (const QString& path :
        KXFileManager::filePathsInDirectory(KXDCPHelper::userDCPsFolder(), {"dcp"}))
        records.append(recordOf(path));
    return records;
}

static Records& userRecords()
{
    static Records records = readUserRecords();
    return records;
}

Records KXDCPHelper::userDCPs() { return userRecords(); }

Records KXDCPHelper::reloadUserDCPs() { return userRecords() = readUserRecords(); }

QString KXDCPHelper::copyDcpAtPath(const QString& path, const QString& toUserFolderWithName)
{
    static std::mutex mutex; // two copies at once must not take the same name
    const std::lock_guard lock(mutex);
    const QString folder = userDCPsFolder();
    const QString file = toUserFolderWithName.section('/', -1).section('\\', -1);
    const bool hasSuffix = file.endsWith(".dcp", Qt::CaseInsensitive);
    const QString name = hasSuffix ? file.chopped(4) : file;
    const QByteArray profile = contentOf(path);
    if (folder.isEmpty() || !KXFileManager::isPlainName(name) || profile.isEmpty())
        return {};
    for (int number = 1;; ++number) {
        const QString ending = (number > 1 ? ' ' + QString::number(number) : QString()) + ".dcp";
        const QString copy = folder + '/' + name + ending;
        if (!QFileInfo::exists(copy))
            return QFile::copy(path, copy) ? copy : QString();
        if (contentOf(copy) == profile)
            return copy;
    }
}

// ---- what new pictures start with

void KXDCPHelper::setAsDefaultDcpInfo(
    const QVariantMap& info, const QString& forCameraName, const QString& model)
{
    KXUserDefaults& defaults = KXUserDefaults::standardUserDefaults();
    QVariantMap infos = defaults.objectForKey(defaultsKey).toMap();
    infos[cameraFrom(forCameraName, model)] = info;
    defaults.setObject(infos, defaultsKey);
    postNotificationName(KXDefaultDCPDidChangeNotification);
}

QVariantMap KXDCPHelper::defaultDcpInfoForCameraName(const QString& name, const QString& model)
{
    const QVariantMap infos
        = KXUserDefaults::standardUserDefaults().objectForKey(defaultsKey).toMap();
    const QVariantMap info = infos[cameraFrom(name, model)].toMap();
    const bool exists = QFileInfo::exists(info[KXParameterOptionalDataPathKey].toString());
    return exists ? info : QVariantMap();
}
