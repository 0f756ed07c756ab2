#include "history/HistoryFolder.h"

#include "files/KXFileManager.h"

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
    Run()
        : path(storeFolder() + '/' + newName())
        , m_lock(path + ".lock")
    {
        m_lock.setStaleLockTime(0); // it holds as long as the program runs
        m_lock.tryLock();
        QDir().mkpath(path);
    }
    ~Run() { QDir().rmdir(path); }

    const QString path;

private:
    QLockFile m_lock;
};

}

static QString runFolder()
{
    static const Run run;
    return run.path;
}

HistoryFolder::HistoryFolder()
    : m_path(runFolder() + '/' + newName())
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
