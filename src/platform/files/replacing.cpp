#include "files/replacing.h"

#include "resources/KXSLocalization.h"

#include <QDirIterator>
#include <QTemporaryDir>

#include <cstdio>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

namespace {

// Renames that can be taken back. Files that have to make room wait in the folder.
class Moves {
public:
    explicit Moves(const QTemporaryDir& folder)
        : m_folder(folder)
    {
    }

    bool move(const QString& from, const QString& to)
    {
        if (!rename(from, to)) {
            m_error = qt_error_string();
            return false;
        }
        m_done.emplace_back(from, to);
        return true;
    }

    // In one step, so that there is something at both places at any time. Not every disk can.
    static bool exchange(const QString& one, const QString& other)
    {
        return renameat2(AT_FDCWD, QFile::encodeName(one), AT_FDCWD, QFile::encodeName(other),
                   RENAME_EXCHANGE)
            == 0;
    }

    bool setAside(const QString& path)
    {
        return move(path, m_folder.filePath(QString::number(m_done.size())));
    }

    bool takeBack() const
    {
        return std::all_of(m_done.rbegin(), m_done.rend(),
            [](const auto& done) { return rename(done.second, done.first); });
    }

    QString error() const { return m_error; }

private:
    static bool rename(const QString& from, const QString& to)
    {
        return std::rename(QFile::encodeName(from), QFile::encodeName(to)) == 0;
    }

    const QTemporaryDir& m_folder;
    std::vector<std::pair<QString, QString>> m_done;
    QString m_error;
};

}

// Besides the item, such a folder may hold others for parts of it, and numbered files that had to
// make room: the only copy of an earlier version.
static bool holdsOnlyUnfinished(const QDir& folder)
{
    const QStringList names = folder.entryList(allItems);
    return std::ranges::all_of(names,
        [](const QString& name) { return name == "item" || name.startsWith(unfinishedPrefix); });
}

// Removes what crashed runs left more than a day ago.
static void removeLeftovers(const QDir& folder)
{
    const QDateTime longAgo = QDateTime::currentDateTime().addDays(-1);
    const auto folders = folder.entryInfoList(
        {QString(unfinishedPrefix) + "??????"}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks);
    for (const QFileInfo& each : folders) {
        QDir leftover(each.filePath());
        if (each.lastModified() < longAgo && holdsOnlyUnfinished(leftover))
            leftover.removeRecursively();
    }
}

using MoveIntoPlace = bool (*)(const QString& item, const QString& target, Moves& moves);

static Result<> makeBeside(const QString& target, const MakeItem& make, MoveIntoPlace moveIntoPlace)
{
    const QFileInfo info(QDir::cleanPath(target)); // a link stays, and what it leads to is replaced
    const QString path = info.exists() ? info.canonicalFilePath() : info.absoluteFilePath();
    if (info.isFile() && !info.isWritable()) // a rename would replace it all the same
        return savingFailure(target, qt_error_string(EACCES));
    const QDir around = QFileInfo(path).dir();
    if (!info.exists() && around.dirName().startsWith(unfinishedPrefix))
        return make(path);
    removeLeftovers(around);
    QTemporaryDir folder(around.filePath(QString(unfinishedPrefix) + "XXXXXX"));
    if (!folder.isValid())
        return savingFailure(target, folder.errorString());

    const bool replacesFile = info.isFile();
    const QFile::Permissions permissions = info.permissions();
    const QString item = folder.filePath("item");
    if (const Result<> made = make(item); !made)
        return Failure{QString(made.error().text).replace(item, target)};
    if (replacesFile && QFileInfo(item).isFile()) // whoever could read it still can, and no others
        QFile::setPermissions(item, permissions);

    Moves moves(folder);
    if (moveIntoPlace(item, path, moves))
        return {};
    folder.setAutoRemove(moves.takeBack()); // keep the folder if an earlier version is stuck in it
    return savingFailure(target, moves.error());
}

// A rename replaces a file in one step, but no folder that holds something. Where nothing has to
// make room, the first failure tells the reason.
static bool replace(const QString& item, const QString& target, Moves& moves)
{
    return moves.move(item, target)
        || (QFileInfo::exists(target)
            && (Moves::exchange(item, target)
                || (moves.setAside(target) && moves.move(item, target))));
}

// The rename fails where a file would replace a folder or a folder a file.
static bool merge(const QString& item, const QString& target, Moves& moves)
{
    const bool isFolder = QFileInfo(item).isDir();
    if (!isFolder || !QFileInfo(target).isDir()) {
        const bool replacesFile = !isFolder && QFileInfo(target).isFile();
        return (!replacesFile || moves.setAside(target)) && moves.move(item, target);
    }
    const QStringList names = QDir(item).entryList(allItems);
    return std::all_of(names.begin(), names.end(),
        [&](const QString& name) { return merge(item + '/' + name, target + '/' + name, moves); });
}

Result<> replaceItem(const QString& target, const MakeItem& make)
{
    return makeBeside(target, make, replace);
}

Result<> mergeIntoFolder(const QString& target, const MakeItem& make)
{
    return makeBeside(target, make, merge);
}

bool copyFile(const QString& from, const QString& to)
{
    QFile file(from);
    if (!file.copy(to) || QFileInfo(to).size() != file.size())
        return false;
    const std::string source = QFile::encodeName(from).toStdString();
    const std::string copy = QFile::encodeName(to).toStdString();
    std::error_code error; // on an error the copy only looks younger
    std::filesystem::last_write_time(copy, std::filesystem::last_write_time(source, error), error);
    QFile::setPermissions(to, QFile::permissions(to) | QFile::WriteOwner);
    return true;
}

Result<> reachDisk(const QString& path)
{
    QStringList files;
    if (QFileInfo(path).isFile())
        files << path;
    QDirIterator inside(path, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (inside.hasNext())
        files << inside.next();
    for (const QString& name : std::as_const(files)) {
        QFile file(name);
        if (!file.open(QFile::ReadOnly) || fsync(file.handle()) != 0)
            return Failure{qt_error_string()};
    }
    return {};
}

Failure savingFailure(const QString& path, const QString& reason)
{
    return {localized("“%1” can't be saved: %2").arg(path, reason)};
}
