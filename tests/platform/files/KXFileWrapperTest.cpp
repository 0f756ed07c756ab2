#include "files/KXFileWrapper.h"

#include "FullDisk.h"
#include "asPlainUser.h"
#include "trees.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <filesystem>
#include <sys/stat.h>

namespace {

KXFileWrapper wrapper(const std::map<QString, KXFileWrapper>& files)
{
    KXFileWrapper folder = KXFileWrapper::directory();
    for (const auto& [name, file] : files)
        EXPECT_TRUE(folder.addFile(name, file));
    return folder;
}

KXFileWrapper file(const QByteArray& contents) { return KXFileWrapper::regularFile(contents); }

struct KXFileWrapperTest : testing::Test {
    const QTemporaryDir temporary;
    const QString folder = temporary.path();
    const QString target = folder + "/document";
};

}

TEST_F(KXFileWrapperTest, HoldsATree)
{
    KXFileWrapper tree = wrapper({{"b", file("1")}, {"a", wrapper({{"c", file("2")}})}});
    EXPECT_TRUE(tree.isDirectory());
    EXPECT_EQ(tree.names(), QStringList({"a", "b"}));
    EXPECT_EQ(tree.fileNamed("a")->fileNamed("c")->contents(), "2");
    EXPECT_EQ(tree.fileNamed("b")->fileNamed("c"), nullptr);

    const KXFileWrapper copy = tree;
    EXPECT_TRUE(tree.addFile("b", file("3")));
    tree.removeFile("a");
    EXPECT_EQ(tree.names(), QStringList("b"));
    EXPECT_EQ(tree.fileNamed("b")->contents(), "3");
    EXPECT_EQ(copy.fileNamed("b")->contents(), "1");

    EXPECT_FALSE(tree.addFile("../b", file("4")));
    EXPECT_FALSE(file("1").addFile("b", file("4")));
}

TEST_F(KXFileWrapperTest, KeepsATreeOnDiskAndInOneBlock)
{
    const Tree tree{{"Contents/", ""}, {"Contents/Info.plist", "<plist/>"},
        {"Contents/.hidden", ""}, {"Contents/masks/", ""},
        {"Contents/masks/Wörter", std::string(100'000, '\0')}};
    makeTree(folder + "/source", tree);
    const Result<KXFileWrapper> read = KXFileWrapper::read(folder + "/source");
    ASSERT_TRUE(read);
    const Result<KXFileWrapper> unpacked
        = KXFileWrapper::fromSerializedRepresentation(read->serializedRepresentation());
    ASSERT_TRUE(unpacked);

    EXPECT_TRUE(read->writeToPath(folder + "/copy"));
    EXPECT_TRUE(unpacked->writeToPath(folder + "/unpacked"));
    EXPECT_EQ(treeAt(folder + "/copy"), tree);
    EXPECT_EQ(treeAt(folder + "/unpacked"), tree);
}

TEST_F(KXFileWrapperTest, ReplacesWhatIsThere)
{
    makeTree(folder, {{"full/old/photo", "1"}, {"empty/", ""}, {"file", "2"}, {"linked/old", "3"}});
    QFile::link(folder + "/linked", folder + "/link");
    const Tree tree{{"new", "4"}};
    for (const char* name : {"/full", "/empty", "/file", "/link", "/missing", "/slash/"}) {
        EXPECT_TRUE(wrapper({{"new", file("4")}}).writeToPath(folder + name)) << name;
        EXPECT_EQ(treeAt(folder + name), tree) << name;
    }
    EXPECT_EQ(treeAt(folder + "/linked"), tree);
    EXPECT_TRUE(file("5").writeToPath(folder + "/full"));
    EXPECT_TRUE(file("6").writeToPath(folder + "/full"));
    EXPECT_EQ(treeAt(folder)["full"], "6");
    EXPECT_EQ(QDir(folder).entryList(allItems).size(), 7);
}

TEST_F(KXFileWrapperTest, MergesIntoAFolder)
{
    makeTree(target, {{"levels/1", "old"}, {"levels/2", "kept"}, {"resources/", ""}});
    const KXFileWrapper news = wrapper({{"levels", wrapper({{"1", file("new")}})},
        {"resources", wrapper({{"a", file("b")}})}, {"masks", wrapper({{"c", file("d")}})}});
    const Tree merged{{"levels/", ""}, {"levels/1", "new"}, {"levels/2", "kept"}, {"masks/", ""},
        {"masks/c", "d"}, {"resources/", ""}, {"resources/a", "b"}};
    EXPECT_TRUE(news.mergeToDirrectory(target));
    EXPECT_EQ(treeAt(target), merged);
    EXPECT_TRUE(news.mergeToDirrectory(folder + "/missing"));
    EXPECT_EQ(QDir(folder).entryList(allItems), QStringList({"document", "missing"}));
}

TEST_F(KXFileWrapperTest, LeavesTheEarlierVersionAfterAFailure)
{
    makeTree(
        folder, {{"document/a", "old"}, {"document/b/c", "old"}, {"large", std::string(90, 'x')}});
    const Tree before = treeAt(folder);
    const FullDisk fullDisk(50);

    const struct {
        const char *what, *reason;
        KXFileWrapper last;
    } cases[] = {
        {"no room for contents", "too large", file(QByteArray(90, 'x'))},
        {"no room for a copy", "too large", KXFileWrapper::fileAtPath(folder + "/large")},
        {"a file that is gone", "No such file", KXFileWrapper::fileAtPath(folder + "/gone")},
    };
    for (const auto& [what, reason, last] : cases) {
        const KXFileWrapper news = wrapper({{"a", file("new")}, {"z", last}});
        const Result<> written = news.writeToPath(target);
        EXPECT_TRUE(!written && written.error().text.contains(reason)) << what;
        EXPECT_FALSE(news.mergeToDirrectory(target)) << what;
        EXPECT_EQ(treeAt(folder), before) << what;
    }

    EXPECT_FALSE(wrapper({{"a", file("new")}, {"b", file("new")}}).mergeToDirrectory(target));
    EXPECT_FALSE(wrapper({{"a", wrapper({})}}).mergeToDirrectory(target));
    EXPECT_FALSE(file("new").writeToPath(folder + "/large/document"));
    EXPECT_EQ(treeAt(folder), before);
}

TEST_F(KXFileWrapperTest, PutsTheEarlierFolderBackWhenTheNewOneCannotMove)
{
    makeTree(target, {{"a", "old"}});
    const Tree before = treeAt(folder);
    EXPECT_FALSE(replaceItem(target, [](const QString&) { return Result<>(); }));
    EXPECT_EQ(treeAt(folder), before);
}

TEST_F(KXFileWrapperTest, TellsWhyTheNewOneCannotMove)
{
    makeTree(folder, {{"full/a", "old"}, {"locked/a", "old"}});
    const Tree before = treeAt(folder);
    const auto locked = QFile::ReadOwner | QFile::ExeOwner; // such a folder can't move elsewhere
    QFile::setPermissions(folder + "/locked", locked);
    const struct {
        const char *what, *name;
        QFile::Permissions permissions;
    } cases[] = {
        {"nothing has to make room", "/missing", locked},
        {"the earlier one made room", "/full", locked},
        {"the earlier one makes no room", "/locked", locked | QFile::WriteOwner},
    };
    for (const auto& [what, name, permissions] : cases) {
        Result<> written;
        asPlainUser([&, &its = permissions, &target = name] {
            written = replaceItem(folder + target, [&](const QString& item) {
                QDir().mkdir(item);
                QFile::setPermissions(item, its);
                return Result<>();
            });
        });
        ASSERT_FALSE(written) << what;
        EXPECT_TRUE(written.error().text.contains(qt_error_string(EACCES)))
            << what << ": " << written.error().text.toStdString();
        EXPECT_EQ(treeAt(folder), before) << what;
    }
    QFile::setPermissions(folder + "/locked", locked | QFile::WriteOwner); // so that it can go
}

TEST_F(KXFileWrapperTest, ClearsUpAfterRunsThatBrokeOff)
{
    const std::string prefix = unfinishedPrefix;
    makeTree(folder,
        {{"earlier/kept", "1"}, {prefix + "youngr/item/a", "1"}, {prefix + "broken/item/a", "1"},
            {prefix + "broken/" + prefix + "nested/item", "1"}, {prefix + "moving/item/a", "1"},
            {prefix + "moving/0/a", "the earlier version"}});
    ASSERT_TRUE(QFile::link(folder + "/earlier", folder + '/' + unfinishedPrefix + "linked"));
    const auto longAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(48);
    for (const char* name : {"broken", "moving"})
        std::filesystem::last_write_time(folder.toStdString() + '/' + prefix + name, longAgo);
    ASSERT_TRUE(file("new").writeToPath(target));
    EXPECT_EQ(QDir(folder).entryList({QString(unfinishedPrefix) + '*'}, allItems),
        QStringList({".lyrafen-linked", ".lyrafen-moving", ".lyrafen-youngr"}));
}

TEST_F(KXFileWrapperTest, MakesPartsOfAnItemInPlace)
{
    EXPECT_TRUE(replaceItem(target, [](const QString& item) {
        return replaceItem(item, [&](const QString& part) {
            EXPECT_EQ(part, item);
            return file("new").writeToPath(part);
        });
    }));
    EXPECT_EQ(treeAt(folder), (Tree{{"document", "new"}}));
}

TEST_F(KXFileWrapperTest, MakesCopiesWritable)
{
    makeTree(folder, {{"photo", "1"}});
    QFile::setPermissions(folder + "/photo", QFile::ReadOwner);
    EXPECT_TRUE(KXFileWrapper::fileAtPath(folder + "/photo").writeToPath(target));
    EXPECT_TRUE(QFile::permissions(target) & QFile::WriteOwner);
}

TEST_F(KXFileWrapperTest, LeavesAFileToItsReaders)
{
    const auto owner = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;
    for (const QFile::Permissions others :
        {QFile::Permissions(), QFile::ReadGroup | QFile::WriteGroup}) {
        makeTree(folder, {{"document", "old"}});
        QFile::setPermissions(target, owner | others);
        ASSERT_TRUE(file("new").writeToPath(target));
        EXPECT_EQ(QFile::permissions(target), owner | others);
    }
}

TEST_F(KXFileWrapperTest, LeavesAProtectedFile)
{
    makeTree(folder, {{"document", "old"}});
    QFile::setPermissions(target, QFile::ReadOwner);
    asPlainUser([&] { EXPECT_FALSE(file("new").writeToPath(target)); });
    EXPECT_EQ(KXFileWrapper::fileAtPath(target).contents(), "old");
}

TEST_F(KXFileWrapperTest, ReadsOnlyFilesAndFolders)
{
    makeTree(folder, {{"photo", "1"}, {"links/", ""}, {"pipes/", ""}, {"broken/", ""}});
    QFile::link(folder + "/photo", folder + "/links/a");
    QFile::link(folder + "/nowhere", folder + "/broken/a");
    mkfifo(QFile::encodeName(folder + "/pipes/a"), 0600);
    for (const char* name : {"/links", "/links/a", "/broken", "/pipes", "/missing"})
        EXPECT_FALSE(KXFileWrapper::read(folder + name)) << name;
    EXPECT_TRUE(KXFileWrapper::read(folder + "/photo"));
    EXPECT_TRUE(
        KXFileWrapper::fileAtPath(folder + "/missing").serializedRepresentation().isEmpty());
}

TEST_F(KXFileWrapperTest, RefusesADamagedBlock)
{
    const QByteArray good
        = wrapper({{"a", file("1")}, {"b", wrapper({})}}).serializedRepresentation();
    ASSERT_EQ(good.toHex(),
        "8201a261614131"
        "6162a0");
    for (int size = 0; size < good.size(); ++size)
        EXPECT_FALSE(KXFileWrapper::fromSerializedRepresentation(good.first(size))) << size;

    const std::pair<const char*, QByteArray> cases[] = {
        {"something behind the end", good + '\0'},
        {"another version", QByteArray(good).replace(1, 1, "\2")},
        {"two files of one name", QByteArray(good).replace("ab", "aa")},
        {"a name that leads out", QByteArray(good).replace("aa", "b..")},
        {"a number for a name", QByteArray::fromHex("8201a1014131")},
        {"a number for a file", QByteArray::fromHex("8201a1616101")},
        {"a size beyond all memory", QByteArray::fromHex("82015b7fffffffffffff0031")},
        {"a count beyond all memory", QByteArray::fromHex("8201bb0fffffffffffff00")},
        {"endless folders",
            QByteArray::fromHex("8201") + QByteArray("\xa1\x61\x61").repeated(100'000)},
    };
    for (const auto& [what, data] : cases)
        EXPECT_FALSE(KXFileWrapper::fromSerializedRepresentation(data)) << what;
}
