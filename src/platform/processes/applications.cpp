#include "processes/applications.h"

#include "files/KXFileManager.h"
#include "processes/desktopEntry.h"

#include <QFile>
#include <QProcess>
#include <QStandardPaths>

#include <fcntl.h>

QString applicationEntry(const QString& bundleIdentifier)
{
    if (!KXFileManager::isPlainName(bundleIdentifier))
        return {};
    return QStandardPaths::locate(
        QStandardPaths::ApplicationsLocation, bundleIdentifier + ".desktop");
}

QStringList commandOfApplication(const QString& entry)
{
    QStringList command = commandFromDesktopEntry(entry);
    if (command.isEmpty())
        return {};
    command.first() = QStandardPaths::findExecutable(command.first());
    return command.first().isEmpty() ? QStringList() : command;
}

QString applicationPath(const QString& bundleIdentifier)
{
    return commandOfApplication(applicationEntry(bundleIdentifier)).value(0);
}

bool launchApplication(
    const QString& entry, const QStringList& arguments, std::function<void()> terminated)
{
    const QStringList command = commandOfApplication(entry);
    if (command.isEmpty())
        return false;

    auto process = std::make_unique<QProcess>();
    process->setStandardInputFile(QProcess::nullDevice());
    process->setStandardOutputFile(QProcess::nullDevice()); // ours may belong to a host program
    process->setProcessChannelMode(QProcess::ForwardedErrorChannel);
    process->start(command.first(), command.mid(1) + arguments);
    if (!process->waitForStarted())
        return false;

    // No parent, which would end the process with this program.
    QProcess* running = process.release();
    QObject::connect(running, &QProcess::finished, running, [=] {
        if (terminated)
            terminated();
        running->deleteLater();
    });
    return true;
}

bool isOtherCopyRunning()
{
    // All copies share a lock, which the system takes back however they end. A copy that could have
    // the lock alone is the only one.
    static const int file
        = open(QFile::encodeName(KXFileManager::containerDirectory() + "/.running").constData(),
            O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    struct flock shared = {};
    shared.l_type = F_RDLCK;
    struct flock alone = {};
    alone.l_type = F_WRLCK;
    return fcntl(file, F_SETLK, &shared) != 0 || fcntl(file, F_GETLK, &alone) != 0
        || alone.l_type != F_UNLCK;
}
