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

    ~RecentFilesTest() override { files.clearRecentDocuments(); }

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
    QList<QUrl> expected;
    for (int i = 0; i < 12; ++i) {
        expected.prepend(made(QString("Sea & sky %1.jpg").arg(i)));
        files.noteNewRecentDocumentURL(expected.first());
    }
    files.noteNewRecentDocumentURL(expected[3]); // once more
    files.noteNewRecentDocumentURL({});
    expected.move(3, 0);
    expected.resize(10);
    EXPECT_EQ(files.recentDocumentURLs(), expected);

    QFile::remove(expected.takeAt(5).toLocalFile());
    EXPECT_EQ(files.recentDocumentURLs(), expected);

    files.clearRecentDocuments();
    EXPECT_TRUE(files.recentDocumentURLs().isEmpty());
}

TEST_F(RecentFilesTest, SharesThemWithOtherCopiesOfTheProgram)
{
    KXUserDefaults other(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)
        + "/lyrafen/defaults.plist");
    const QUrl first = made("1.jpg");
    const QUrl second = made("2.jpg");
    files.noteNewRecentDocumentURL(first);
    other.synchronize();
    other.setObject(
        QStringList{second.toLocalFile()} + other.objectForKey("KXRecentDocuments").toStringList(),
        "KXRecentDocuments");
    other.synchronize();
    EXPECT_EQ(files.recentDocumentURLs(), QList({second, first}));
}

TEST_F(RecentFilesTest, TellsTheDesktop)
{
    const QUrl url = made("Süd see.jpg");
    files.noteNewRecentDocumentURL(url);
    EXPECT_TRUE(desktopList().contains(url.toEncoded()));
    EXPECT_TRUE(desktopList().contains("image/jpeg"));
    files.clearRecentDocuments();
    EXPECT_FALSE(desktopList().contains(url.toEncoded()));
}
