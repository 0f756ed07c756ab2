#include "resources/KXBundle.h"

#include "lists/KXPropertyList.h"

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

TEST(KXBundle, AnswersEmptyForMissingFiles)
{
    EXPECT_EQ(appBundle().pathForResource("not there", "plist"), "");
    EXPECT_EQ(appBundle().dictionaryFromPlistNamed("not there"), QVariantMap());
}
