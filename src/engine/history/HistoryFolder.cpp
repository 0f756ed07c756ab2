#include "history/HistoryFolder.h"

#include "files/KXFileManager.h"
#include "files/RunFolder.h"

#include <QCoreApplication>
#include <QDir>
#include <QUuid>

static QString newName() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

static QString storeFolder()
{
    const QString path = KXFileManager::containerDirectory() + "/History";
    QDir().mkpath(path);
    return path;
}

// Holds the histories of this run.
static RunFolder& runFolder()
{
    static auto* folder = [] {
        qAddPostRoutine([] { runFolder().remove(); });
        return new RunFolder(storeFolder() + '/' + newName());
    }();
    return *folder;
}

HistoryFolder::HistoryFolder()
    : m_path(runFolder().path + '/' + newName())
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
    for (const QString& name : store.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        RunFolder::removeLeftover(store.filePath(name));
}
