#include "defaults/KXSharedPropertyList.h"
#include "propertylists/KXPropertyList.h"

#include <QLockFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

class KXSharedPropertyListTest : public testing::Test {
protected:
    void keep(const QByteArray& contents)
    {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(contents);
    }

    QByteArray contentsOf(const QString& name)
    {
        QFile file(folder.filePath(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

    const QTemporaryDir folder;
    const QString path = folder.filePath("panels.plist");
    const KXSharedPropertyList list{path};
};

// A process of its own that does this and ends without any tidying.
static pid_t startProcess(const std::function<void()>& f)
{
    const pid_t process = fork();
    if (process == 0) {
        f();
        _exit(0);
    }
    return process;
}

TEST_F(KXSharedPropertyListTest, MergesOnlyTheChanges)
{
    ASSERT_TRUE(list.merge({{"layers", true}, {"presets", false}}));
    const KXSharedPropertyList other(path);
    ASSERT_TRUE(other.merge({{"presets", true}, {"history", false}}));

    const QVariantMap expected{{"presets", true}, {"history", false}};
    EXPECT_EQ(list.merge({{"layers", QVariant()}}).value(), expected);
    EXPECT_EQ(list.read().value(), expected);
}

TEST_F(KXSharedPropertyListTest, LosesNothingWhenProcessesWriteAtOnce)
{
    std::vector<pid_t> processes;
    for (int process = 0; process < 4; ++process) {
        processes.push_back(startProcess([=, this] {
            for (int i = 0; i < 25; ++i)
                while (!list.merge({{QString("%1-%2").arg(process).arg(i), i}})) {
                    // refused while the machine is too busy
                }
        }));
    }
    for (const pid_t process : processes)
        waitpid(process, nullptr, 0);
    EXPECT_EQ(list.read()->size(), 100);
}

TEST_F(KXSharedPropertyListTest, TakesOverTheLockOfACrashedProcess)
{
    const pid_t process = startProcess([this] {
        QLockFile lock(path + ".lock");
        lock.lock();
        _exit(0);
    });
    waitpid(process, nullptr, 0);
    ASSERT_TRUE(QFile::exists(path + ".lock"));
    EXPECT_TRUE(list.merge({{"layers", true}}));
}

TEST_F(KXSharedPropertyListTest, KeepsEveryDamagedFile)
{
    const QByteArray damaged[] = {"<plist><dict><key>layers</key>", "", "<plist><array/></plist>"};
    for (const QByteArray& contents : damaged) {
        keep(contents);
        EXPECT_EQ(list.read().value(), QVariantMap()) << contents.toStdString();
        EXPECT_EQ(list.merge({{"layers", true}}).value(), QVariantMap({{"layers", true}}));
    }
    EXPECT_EQ(contentsOf("panels.plist.damaged-1"), damaged[0]);
    EXPECT_EQ(contentsOf("panels.plist.damaged-3"), damaged[2]);
}

TEST_F(KXSharedPropertyListTest, LeavesAloneWhatItCannotRead)
{
    QDir().mkpath(path); // a folder can't be opened, not even by an administrator
    EXPECT_FALSE(list.read());
    EXPECT_FALSE(list.merge({{"layers", true}}));
    EXPECT_TRUE(QFileInfo(path).isDir());
}
