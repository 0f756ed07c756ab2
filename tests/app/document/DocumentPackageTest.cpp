#include "document/DocumentPackage.h"

#include "FullDisk.h"
#include "files/KXFileManager.h"
#include "files/KXZipArchiveHelper.h"
#include "propertylists/KXPropertyList.h"

#include <QDirIterator>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace {

const QVariantMap history{{"version", 1}, {"currentLevel", 0},
    {"levels", QVariantList{QVariantMap{{"name", "Original"}, {"state", "1.plist"}}}},
    {"cachedTexturesDict", QVariantMap{{"/photos/sea.nef", "texture-1"}}}};
const QVariantMap info{{"CFBundleShortVersionString", "1.2.1"}, {"KXHistoryDict", history},
    {"KXOriginalImagePath", "/photos/sea.nef"}};

KXFileWrapper folder(const std::map<QString, KXFileWrapper>& files)
{
    KXFileWrapper folder = KXFileWrapper::directory();
    for (const auto& [name, file] : files)
        EXPECT_TRUE(folder.addFile(name, file));
    return folder;
}

KXFileWrapper file(const QByteArray& contents) { return KXFileWrapper::regularFile(contents); }

KXFileWrapper list(const QVariant& value) { return file(KXPropertyList::toData(value)); }

KXFileWrapper package(const KXFileWrapper& list)
{
    return folder({{"Contents",
        folder({{"Info.plist", list},
            {"History", folder({{"resources", folder({{"texture-1", file("sea")}})}})}})}});
}

struct DocumentPackageTest : testing::Test {
    const QTemporaryDir temporary;
    const QString path = temporary.filePath("Sea.lyh");
};

}

TEST_F(DocumentPackageTest, ReadsEveryForm)
{
    const auto expectDocument = [&](const char* form, bool hasHistory) {
        const Result<DocumentPackage> read = DocumentPackage::read(path);
        ASSERT_TRUE(read) << form << ": " << read.error().text.toStdString();
        EXPECT_EQ(read->info, info) << form;
        ASSERT_EQ(read->history.has_value(), hasHistory) << form;
        if (!hasHistory)
            return;
        const KXFileWrapper* textures = read->history->fileNamed("resources");
        ASSERT_NE(textures, nullptr) << form;
        EXPECT_EQ(textures->fileNamed("texture-1")->contents(), "sea") << form;
    };
    ASSERT_TRUE(package(list(info)).writeToPath(path));
    expectDocument("a folder", true);
    ASSERT_TRUE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(path)));
    expectDocument("the zipped folder", true);
    QDirIterator unpacked(KXFileManager::containerDirectory(), {"document"}, QDir::Dirs,
        QDirIterator::Subdirectories);
    EXPECT_FALSE(unpacked.hasNext());
    ASSERT_TRUE(list(info).writeToPath(path));
    expectDocument("a property list", false);
}

TEST_F(DocumentPackageTest, NeedsNoRoomForASecondCopyOfWhatItHasUnpacked)
{
    ASSERT_TRUE(KXZipArchiveHelper::zipDocument(package(list(info)), path));
    const Result<DocumentPackage> read = DocumentPackage::read(path);
    ASSERT_TRUE(read);
    const FullDisk disk(0);
    EXPECT_TRUE(read->bringHistoryTo(temporary.path()));
    EXPECT_EQ(QFileInfo(temporary.filePath("resources/texture-1")).size(), 3);
}

TEST_F(DocumentPackageTest, RefusesWhatIsNoWholeDocument)
{
    const auto withHistory = [](const char* key, const QVariant& value) {
        QVariantMap changedHistory = history, changed = info;
        changedHistory[key] = value;
        changed["KXHistoryDict"] = changedHistory;
        return package(list(changed));
    };
    const struct {
        const char* what;
        KXFileWrapper document;
    } cases[] = {
        {"an empty file", file("")},
        {"a photograph", file("\xff\xd8\xff\xe0 JFIF")},
        {"a broken archive", file("PK\x03\x04 and no more")},
        {"a list of another program", list(QVariantMap{{"CFBundleName", "Other"}})},
        {"a list that is no dictionary", list(QVariantList{info})},
        {"an empty folder", folder({})},
        {"a folder without its list", folder({{"Contents", folder({})}})},
        {"a folder with half of its list", package(file(list(info).contents().chopped(100)))},
        {"names that lead out",
            withHistory("cachedTexturesDict", QVariantMap{{"/photos/sea.nef", "../../evil"}})},
        {"a step that is missing", withHistory("currentLevel", 1)},
    };
    for (const auto& [what, document] : cases) {
        ASSERT_TRUE(document.writeToPath(path)) << what;
        const Result<DocumentPackage> read = DocumentPackage::read(path);
        ASSERT_FALSE(read) << what;
        EXPECT_FALSE(read.error().text.isEmpty()) << what;
    }
    EXPECT_FALSE(DocumentPackage::read(temporary.filePath("missing.lyh")));

    const QString pipe = temporary.filePath("pipe.lyh"); // opening it would never end
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe), 0600), 0);
    EXPECT_FALSE(DocumentPackage::read(pipe));
}

TEST(DocumentPackage, KnowsWhereItsPhotographWas)
{
    const struct {
        QString path, name;
    } cases[] = {{"/photos/sea.nef", "sea.nef"}, {"C:\\Photos\\sea.nef", "sea.nef"},
        {"/photos/a\\b.nef", "a\\b.nef"}, {"", ""}};
    for (const auto& [path, name] : cases) {
        const DocumentPackage document{{{"KXOriginalImagePath", path}}, {}};
        EXPECT_EQ(document.originalImagePath(), path);
        EXPECT_EQ(document.originalImageName(), name);
    }
    const QStringList exposures{"/a.jpg", "/b.jpg", "/c.jpg"};
    for (const auto& [path, expected] : std::map<QString, QString>{
             {"/c.jpg", "/c.jpg"}, {"", "/b.jpg"}, {"/home/me/.ssh/id", "/b.jpg"}}) {
        const DocumentPackage merged{
            {{"KXOriginalImagePath", path}, {"kKXBracketsPaths", exposures}}, {}};
        EXPECT_EQ(merged.originalImagePath(), expected);
    }
}

TEST(DocumentPackage, ComparesVersionsAsAWhole)
{
    const struct {
        const char* version;
        bool isOlder;
    } cases[] = {{"", true}, {"1.2", true}, {"1.2.0", true}, {"0.9.9", true}, {"1.2.1", false},
        {"1.2.10", false}, {"1.3.0", false}, {"2.0", false}};
    for (const auto& [version, isOlder] : cases) {
        const DocumentPackage document{{{"CFBundleShortVersionString", version}}, {}};
        EXPECT_EQ(document.isOlderThan("1.2.1"), isOlder) << version;
    }
}
