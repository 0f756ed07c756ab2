#include "history/HistoryFolder.h"

#include "files/KXFileManager.h"

#include <QCoreApplication>
#include <QDir>
#include <QLockFile>
#include <QUuid>

static QString newName() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

static QString storeFolder()
{
    const QString path = KXFileManager::containerDirectory() + "/History";
    QDir().mkpath(path);
    return path;
}

namespace {

// Several copies of the program share the store. Each locks the folder that holds its histories.
class Run {
public:
    static Run& shared()
    {
        static auto* run = [] {
            qAddPostRoutine([] { shared().end(); });
            return new Run;
        }();
        return *run;
    }

    const QString path = storeFolder() + '/' + newName();

private:
    Run()
    {
        m_lock.setStaleLockTime(0); // never stale: the lock holds as long as the program runs
        m_lock.tryLock();
        QDir().mkpath(path);
    }

    void end()
    {
        QDir().rmdir(path);
        m_lock.unlock();
    }

    QLockFile m_lock{path + ".lock"};
};

}

HistoryFolder::HistoryFolder()
    : m_path(Run::shared().path + '/' + newName())
{
}

QString HistoryFolder::folder(const QString& name) const
{
    const QString path = m_path + '/' + name;
    QDir().mkpath(path);
    return path;
}

void HistoryFolder::remove() { QDir(m_path).removeRecursively(); }

void HistoryFolder::removeThoseOfEarlierRuns()
{
    const QDir store(storeFolder());
    for (const QString& name : store.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        QLockFile lock(store.filePath(name + ".lock"));
        lock.setStaleLockTime(0);
        if (lock.tryLock())
            QDir(store.filePath(name)).removeRecursively();
    }
}
