#include "files/KXFileManager.h"

#include "files/RunFolder.h"
#include "resources/KXSLocalization.h"

#include <QDirIterator>
#include <QStandardPaths>
#include <QUuid>

#include <unistd.h>

static QString containerName = "lyrafen";

void KXFileManager::configureWithContainerIdentifier(const QString& identifier)
{
    if (isPlainName(identifier))
        containerName = identifier;
}

QString KXFileManager::containerDirectory()
{
    const QDir userData(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    userData.mkpath(containerName);
    return userData.filePath(containerName);
}

bool KXFileManager::isPlainName(const QString& name)
{
    const auto isControl = [](QChar c) { return c.category() == QChar::Other_Control; };
    return !name.isEmpty() && name != "." && name != ".." && !name.contains('/')
        && std::none_of(name.begin(), name.end(), isControl) && name.toUtf8().size() <= 255;
}

QStringList KXFileManager::filePathsInDirectory(
    const QString& path, const QStringList& allowedFileTypes)
{
    QStringList paths;
    if (QFileInfo(path).isFile())
        paths.append(path);
    else if (QFileInfo(path).isDir()) {
        QDirIterator files(path, QDir::Files | QDir::NoSymLinks, QDirIterator::Subdirectories);
        while (files.hasNext())
            paths.append(files.next());
    }
    if (!allowedFileTypes.isEmpty())
        paths.removeIf([&](const QString& file) {
            return !allowedFileTypes.contains(QFileInfo(file).suffix(), Qt::CaseInsensitive);
        });
    paths.sort();
    return paths;
}

int KXFileManager::fileCountAtPath(const QString& path, const QString& extension)
{
    return filePathsInDirectory(path, {extension}).size();
}

Result<> KXFileManager::removeIfExistsAtPath(const QString& path)
{
    const QFileInfo item(path);
    if (!item.exists() && !item.isSymLink())
        return {};
    const bool isFolder = item.isDir() && !item.isSymLink();
    if (isFolder ? QDir(path).removeRecursively() : QFile::remove(path))
        return {};
    return Failure{localized("“%1” can't be removed.").arg(path)};
}

Result<> KXFileManager::createDirectoryAtPath(const QString& path)
{
    if (QDir().mkpath(path))
        return {};
    return Failure{localized("The folder “%1” can't be made.").arg(path)};
}

static constexpr char temporaryPrefix[] = "lyrafen-";

QString KXFileManager::temporaryDirectory()
{
    static const RunFolder folder(QDir::tempPath() + '/' + temporaryPrefix
        + QUuid::createUuid().toString(QUuid::WithoutBraces));
    return folder.path;
}

// Others have folders there, too: only a lock of this user tells that one is ours.
void KXFileManager::removeTemporaryDirectoriesOfBrokenRuns()
{
    const QString extension = ".lock";
    const QFileInfoList locks = QDir(QDir::tempPath())
                                    .entryInfoList({temporaryPrefix + QString('*') + extension},
                                        QDir::Files | QDir::NoSymLinks);
    for (const QFileInfo& lock : locks)
        if (lock.ownerId() == getuid())
            RunFolder::removeLeftover(lock.filePath().chopped(extension.size()));
}

// A path of this system may hold backslashes too, but begins with a slash.
bool KXFileManager::isWinPath(const QString& path)
{
    return path.contains('\\') && !path.startsWith('/');
}

QString KXFileManager::lastWinPathComponent(const QString& path) { return path.section('\\', -1); }
