#include "files/RunFolder.h"

#include <QDir>

static QString lockOf(const QString& path) { return path + ".lock"; }

RunFolder::RunFolder(const QString& folder)
    : path(folder)
    , m_lock(lockOf(folder))
{
    QDir().mkpath(QFileInfo(path).path());
    m_lock.setStaleLockTime(0); // never stale: the lock holds as long as the program runs
    m_lock.tryLock();
    QDir().mkdir(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

RunFolder::~RunFolder() { remove(); }

void RunFolder::remove()
{
    QDir(path).removeRecursively();
    m_lock.unlock();
}

void RunFolder::removeLeftover(const QString& path)
{
    QLockFile lock(lockOf(path));
    lock.setStaleLockTime(0);
    if (lock.tryLock())
        QDir(path).removeRecursively();
}
