#include "document/RecentFiles.h"

#include "defaults/KXUserDefaults.h"
#include "time/threads.h"

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct RecentFilesTest : testing::Test {
    const QTemporaryDir folder;
    RecentFiles files;

    ~RecentFilesTest() override { files.clear(); }

    QUrl made(const QString& name) const
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        return QUrl::fromLocalFile(file.fileName());
    }
};

QByteArray desktopList()
{
    waitForBackgroundBlocks();
    QFile file(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)
        + "/recently-used.xbel");
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

}

TEST_F(RecentFilesTest, KeepsTheLastTenThatStillExist)
{
    QList<RecentFiles::Entry> expected;
    for (int i = 0; i < 12; ++i) {
        expected.prepend({made(QString("Sea & sky %1.jpg").arg(i))});
        files.note(expected.first());
    }
    files.note(expected[3]); // once more
    files.note({});
    expected.move(3, 0);
    expected.resize(10);
    EXPECT_EQ(files.entries(), expected);

    QFile::remove(expected.takeAt(5).url.toLocalFile());
    EXPECT_EQ(files.entries(), expected);

    files.clear();
    EXPECT_TRUE(files.entries().isEmpty());
}

TEST_F(RecentFilesTest, KeepsTheExposuresOfAMergedPicture)
{
    const QUrl dark = made("dark.jpg"), middle = made("middle.jpg"), bright = made("bright.jpg");
    const RecentFiles::Entry alone{middle}, merged{middle, {dark, middle, bright}};
    files.note(merged);
    files.note(alone);
    files.note(merged);
    EXPECT_EQ(files.entries(), QList({merged, alone}));
    EXPECT_EQ(merged.urls(), merged.exposures);
    EXPECT_EQ(alone.urls(), QList{middle});

    QFile::remove(dark.toLocalFile());
    EXPECT_EQ(files.entries().front().urls(), QList({middle, bright}));
}

TEST_F(RecentFilesTest, SharesThemWithOtherCopiesOfTheProgram)
{
    KXUserDefaults other(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)
        + "/lyrafen/defaults.plist");
    const QUrl first = made("1.jpg");
    const QUrl second = made("2.jpg");
    files.note({first});
    other.synchronize();
    other.setObject(
        QStringList{second.toLocalFile()} + other.objectForKey("KXRecentDocuments").toStringList(),
        "KXRecentDocuments");
    other.synchronize();
    EXPECT_EQ(files.entries(), QList<RecentFiles::Entry>({{second}, {first}}));
}

TEST_F(RecentFilesTest, TellsTheDesktop)
{
    const QUrl url = made("Süd see.jpg");
    files.note({url});
    EXPECT_TRUE(desktopList().contains(url.toEncoded()));
    EXPECT_TRUE(desktopList().contains("image/jpeg"));
    files.clear();
    EXPECT_FALSE(desktopList().contains(url.toEncoded()));
}
