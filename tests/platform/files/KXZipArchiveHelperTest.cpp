#include "files/KXZipArchiveHelper.h"

#include "FullDisk.h"
#include "trees.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <zip.h>

namespace {

struct Entry {
    QByteArray name;
    QByteArray contents = "1";
    zip_uint32_t type = S_IFREG;
};

struct KXZipArchiveHelperTest : testing::Test {
    const QTemporaryDir temporary;
    const QString folder = temporary.path();
    const QString archive = folder + "/archive.zip";
    const QString target = folder + "/target";

    void makeArchive(const std::vector<Entry>& entries)
    {
        zip_t* zip = zip_open(QFile::encodeName(archive), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [name, contents, type] : entries) {
            zip_source_t* source = zip_source_buffer(zip, contents.data(), contents.size(), 0);
            const auto index = zip_file_add(zip, name, source, ZIP_FL_ENC_UTF_8);
            zip_file_set_external_attributes(zip, index, 0, ZIP_OPSYS_UNIX, (type | 0644) << 16);
        }
        ASSERT_EQ(zip_close(zip), 0);
    }

    // Makes archives that libzip refuses to write.
    void patchArchive(const QByteArray& from, const QByteArray& to)
    {
        QFile file(archive);
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        const QByteArray patched = file.readAll().replace(from, to);
        file.seek(0);
        file.write(patched);
    }
};

}

TEST_F(KXZipArchiveHelperTest, TurnsADocumentIntoAFileAndBack)
{
    const QString document = folder + "/Sea.lyh";
    makeTree(document,
        {{"Contents/Info.plist", "<plist/>"}, {"Contents/History/levels/", ""},
            {"Contents/History/masks/Ä", "pixels"}, {"Contents/.hidden", ""},
            {"Contents/History/steps.plist", std::string(5'000'000, '\0')}});
    const Tree before = treeAt(document);
    const QDateTime time = QDateTime::fromSecsSinceEpoch(1'000'000'000);
    QFile info(document + "/Contents/Info.plist");
    ASSERT_TRUE(
        info.open(QIODevice::ReadWrite) && info.setFileTime(time, QFile::FileModificationTime));
    info.close();

    ASSERT_TRUE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(document + '/')));
    EXPECT_TRUE(QFileInfo(document).isFile());
    EXPECT_LT(QFileInfo(document).size(), 50'000);
    EXPECT_FALSE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(document)));

    EXPECT_EQ(KXZipArchiveHelper::fileInArchive(document, "Contents/Info.plist"), "<plist/>");
    EXPECT_EQ(KXZipArchiveHelper::fileInArchive(document, "Contents/None"), QByteArray());

    const Result<QUrl> unzipped
        = KXZipArchiveHelper::unzipDocumentAtURL(QUrl::fromLocalFile(document));
    ASSERT_TRUE(unzipped);
    EXPECT_EQ(treeAt(unzipped->toLocalFile()), before);
    EXPECT_EQ(QFileInfo(unzipped->toLocalFile() + "/Contents/Info.plist").lastModified(), time);
    EXPECT_EQ(QDir(folder).entryList(allItems), QStringList("Sea.lyh"));
}

TEST_F(KXZipArchiveHelperTest, KeepsADocumentThatItCouldNotUnpackAgain)
{
    makeTree(folder, {{"link/a", "1"}, {"backslash/a\\b", "1"}, {"empty/", ""}});
    QFile::link(folder + "/link/a", folder + "/link/b");
    const Tree before = treeAt(folder);
    for (const char* name : {"/link", "/backslash", "/empty", "/missing"})
        EXPECT_FALSE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(folder + name)))
            << name;
    EXPECT_EQ(treeAt(folder), before);
}

TEST_F(KXZipArchiveHelperTest, KeepsADocumentWhenTheDiskGetsFull)
{
    const QString document = folder + "/Sea.lyh";
    makeTree(document, {{"Contents/Info.plist", "<plist/>"}});
    makeArchive({{"Contents/", ""}, {"Contents/Info.plist", "<plist/>"}});
    const qint64 size = QFileInfo(archive).size();
    const Tree before = treeAt(folder);
    for (const qint64 room : {size / 4, size - 1}) { // in a file, and in the list at the end
        const FullDisk disk(room);
        EXPECT_FALSE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(document))) << room;
    }
    EXPECT_EQ(treeAt(folder), before);
}

TEST_F(KXZipArchiveHelperTest, AddsToTheDestination)
{
    makeArchive({{"a/b", "new"}, {"a/c"}, {"d/", ""}});
    makeTree(target, {{"a/b", "old"}, {"e", "kept"}});
    EXPECT_TRUE(KXZipArchiveHelper::unzipFileAtPath(archive, target));
    EXPECT_EQ(treeAt(target),
        (Tree{{"a/", ""}, {"a/b", "new"}, {"a/c", "1"}, {"d/", ""}, {"e", "kept"}}));
}

TEST_F(KXZipArchiveHelperTest, RefusesHostileArchives)
{
    const QByteArray thousand("\xe8\x03\0\0", 4);
    const QByteArray zeros(1000, '\0');
    const struct {
        const char* what;
        std::vector<Entry> entries;
        QByteArray from = "", to = "";
    } cases[] = {
        {"leads out", {{"../evil"}}},
        {"leads out of a folder", {{"a/../../evil"}}},
        {"absolute", {{"/evil"}}},
        {"leads out on Windows", {{"..\\evil"}}},
        {"a link", {{"a", "/etc", S_IFLNK}}},
        {"a pipe", {{"a", "", S_IFIFO}}},
        {"two files of one name", {{"twin1"}, {"twin2"}}, "twin2", "twin1"},
        {"a file as a folder", {{"a"}, {"a/b"}}},
        {"a folder as a file", {{"a/b"}, {"a"}}},
        {"more than announced", {{"a", zeros}}, thousand, QByteArray("\x10\0\0\0", 4)},
        {"less than announced", {{"a", zeros}}, thousand, QByteArray("\xe9\x03\0\0", 4)},
        {"changed contents", {{"a", "photo"}}, "photo", "ph0to"},
        {"no archive", {{"a"}}, "PK", "KP"},
    };
    makeTree(target, {{"good", "old"}});
    for (const auto& [what, entries, from, to] : cases) {
        std::vector<Entry> all{{"good", "new"}};
        all.insert(all.end(), entries.begin(), entries.end());
        makeArchive(all);
        patchArchive(from, to);
        const Tree before = treeAt(folder);
        EXPECT_FALSE(KXZipArchiveHelper::unzipFileAtPath(archive, target)) << what;
        EXPECT_EQ(treeAt(folder), before) << what;
    }
    EXPECT_FALSE(KXZipArchiveHelper::unzipFileAtPath(folder + "/missing", target));
    EXPECT_FALSE(KXZipArchiveHelper::unzipDocumentAtURL(QUrl::fromLocalFile(target)));
}

TEST_F(KXZipArchiveHelperTest, UnpacksWhatIsLeftForWhoeverAsksWhatIsDamaged)
{
    makeArchive({{"a", "photo"}, {"b", QByteArray(1000, '\0')}, {"c"}});
    patchArchive("photo", "ph0to");
    patchArchive(QByteArray("\xe8\x03\0\0", 4), QByteArray("\x10\0\0\0", 4)); // 16 bytes, not 1000
    QStringList damaged;
    EXPECT_TRUE(KXZipArchiveHelper::unzipFileAtPath(archive, target, &damaged));
    EXPECT_EQ(damaged, (QStringList{"a", "b"}));
    EXPECT_EQ(treeAt(target), (Tree{{"a", "ph0to"}, {"b", std::string(16, '\0')}, {"c", "1"}}));
}

TEST_F(KXZipArchiveHelperTest, RefusesMoreThanTheDiskHolds)
{
    std::vector<Entry> entries;
    for (int i = 0; i < 20'000; ++i)
        entries.push_back({QByteArray::number(i), QByteArray(1000, '\0')});
    makeArchive(entries);
    patchArchive(QByteArray("\xe8\x03\0\0", 4), "\xf0\xff\xff\xff"); // 4 GB each

    const Result<> unzipped = KXZipArchiveHelper::unzipFileAtPath(archive, target);
    ASSERT_FALSE(unzipped);
    EXPECT_TRUE(unzipped.error().text.contains("room")) << unzipped.error().text.toStdString();
}
