#include "files/KXFileManager.h"
#include "files/RunFolder.h"

#include "trees.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

TEST(KXFileManager, KeepsTheContainerInTheUsersData)
{
    const QString userData = qEnvironmentVariable("XDG_DATA_HOME");
    const QString before = KXFileManager::containerDirectory();
    EXPECT_TRUE(before.startsWith(userData + '/') && QDir(before).exists());

    KXFileManager::configureWithContainerIdentifier("group.photos");
    KXFileManager::configureWithContainerIdentifier("../photos");
    EXPECT_EQ(KXFileManager::containerDirectory(), userData + "/group.photos");
    EXPECT_TRUE(QDir(userData + "/group.photos").exists());
    KXFileManager::configureWithContainerIdentifier(QFileInfo(before).fileName());
}

TEST(KXFileManager, KnowsPlainNames)
{
    for (const QString& name : {QString("a.tiff"), QString(".."), QString("."), QString(),
             QString("a/b"), QString("a\nb"), QString(128, QChar(0xe4)), QString("..a")})
        EXPECT_EQ(KXFileManager::isPlainName(name), name == "a.tiff" || name == "..a")
            << name.toStdString();
    EXPECT_TRUE(KXFileManager::isPlainName(QString(127, QChar(0xe4)))); // 254 bytes
}

TEST(KXFileManager, FindsFilesByType)
{
    const QTemporaryDir folder;
    const QString path = folder.path();
    makeTree(
        path, {{"b.klp", ""}, {"a/c.KLP", ""}, {"a/d.txt", ""}, {".e.klp", ""}, {".f/g.klp", ""}});
    QFile::link(path + "/b.klp", path + "/link.klp");
    QFile::link(path + "/a", path + "/link");

    const QStringList presets = {path + "/a/c.KLP", path + "/b.klp"};
    EXPECT_EQ(KXFileManager::filePathsInDirectory(path, {"klp", "kxl"}), presets);
    EXPECT_EQ(KXFileManager::filePathsInDirectory(path).size(), 3);
    EXPECT_EQ(KXFileManager::fileCountAtPath(path, "klp"), 2);

    EXPECT_EQ(KXFileManager::filePathsInDirectory(presets[1], {"klp"}), presets.mid(1));
    EXPECT_TRUE(KXFileManager::filePathsInDirectory(presets[1], {"txt"}).isEmpty());
    EXPECT_TRUE(KXFileManager::filePathsInDirectory("").isEmpty());
}

TEST(KXFileManager, MakesAndRemoves)
{
    const QTemporaryDir folder;
    const QString path = folder.path();
    makeTree(path, {{"kept/photo", "1"}, {"file", ""}});
    EXPECT_TRUE(KXFileManager::createDirectoryAtPath(path + "/new/a/b"));
    EXPECT_TRUE(KXFileManager::createDirectoryAtPath(path + "/new/a/b"));
    EXPECT_FALSE(KXFileManager::createDirectoryAtPath(path + "/file/a"));
    EXPECT_FALSE(KXFileManager::createDirectoryAtPath(path + "/file"));

    QFile::link(path + "/kept", path + "/new/link");
    QFile::link(path + "/nowhere", path + "/broken");
    for (const char* name : {"/new", "/file", "/broken", "/missing"})
        EXPECT_TRUE(KXFileManager::removeIfExistsAtPath(path + name)) << name;
    EXPECT_EQ(treeAt(path), (Tree{{"kept/", ""}, {"kept/photo", "1"}}));
    EXPECT_FALSE(KXFileManager::removeIfExistsAtPath("/proc/self/status"));
}

TEST(KXFileManager, KeepsTemporaryFilesPrivate)
{
    const QFileInfo folder(KXFileManager::temporaryDirectory());
    EXPECT_EQ(folder.filePath(), KXFileManager::temporaryDirectory());
    EXPECT_TRUE(folder.isDir());
    EXPECT_FALSE(folder.permissions() & QFile::Permissions(0x0077));
}

TEST(KXFileManager, RemovesTemporaryFilesOfBrokenRuns)
{
    const QTemporaryDir unlocked(QDir::tempPath() + "/lyrafen-XXXXXX");
    const QString own = KXFileManager::temporaryDirectory(), broken = own + "-broken";
    const pid_t run = fork();
    if (run == 0) {
        new RunFolder(broken);
        makeTree(broken, {{"document/photo", "1"}});
        _exit(0); // without the end of the folder, as after a crash
    }
    waitpid(run, nullptr, 0);
    EXPECT_TRUE(QFileInfo::exists(broken + "/document/photo"));
    KXFileManager::removeTemporaryDirectoriesOfBrokenRuns();
    EXPECT_FALSE(QFileInfo::exists(broken) || QFileInfo::exists(broken + ".lock"));
    EXPECT_TRUE(QFileInfo::exists(own) && QFileInfo::exists(unlocked.path()));
}

TEST(KXFileManager, ReadsWindowsPaths)
{
    EXPECT_TRUE(KXFileManager::isWinPath(R"(C:\Photos\sea.jpg)"));
    EXPECT_TRUE(KXFileManager::isWinPath(R"(\\server\Photos\sea.jpg)"));
    EXPECT_FALSE(KXFileManager::isWinPath(R"(/home/ann/odd\name.jpg)"));
    EXPECT_FALSE(KXFileManager::isWinPath("sea.jpg"));
    EXPECT_EQ(KXFileManager::lastWinPathComponent(R"(C:\Photos\sea.jpg)"), "sea.jpg");
}
