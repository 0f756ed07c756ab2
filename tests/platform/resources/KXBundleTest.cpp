#include "resources/KXBundle.h"

#include "propertylists/KXPropertyList.h"

#include <QDirIterator>
#include <QTemporaryDir>

TEST(KXBundle, HoldsReadablePropertyLists)
{
    const QString folder = QFileInfo(appBundle().pathForResource("Info", "plist")).path();
    int count = 0;
    QDirIterator files(folder, {"*.plist"}, QDir::Files, QDirIterator::Subdirectories);
    for (; files.hasNext(); ++count) {
        const QString path = files.next();
        EXPECT_TRUE(KXPropertyList::read(path).has_value()) << path.toStdString();
    }
    EXPECT_GT(count, 3);
}

TEST(KXBundle, AnswersEmptyForMissingAndDamagedFiles)
{
    const QTemporaryDir folder;
    QFile damaged(folder.filePath("damaged.plist"));
    ASSERT_TRUE(damaged.open(QFile::WriteOnly) && damaged.write("<plist><dict>"));
    damaged.close();
    EXPECT_EQ(KXBundle(folder.path()).dictionaryFromPlistNamed("damaged"), QVariantMap());

    EXPECT_EQ(appBundle().pathForResource("not there", "plist"), "");
    EXPECT_EQ(appBundle().dictionaryFromPlistNamed("not there"), QVariantMap());
}
