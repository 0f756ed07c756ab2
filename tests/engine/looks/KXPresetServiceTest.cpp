#include "looks/KXPresetService.h"

#include "../../platform/files/trees.h"
#include "files/KXFileManager.h"
#include "files/KXZipArchiveHelper.h"
#include "looks/KXLayerManager.h"
#include "looks/storedLook.h"
#include "notifications/KXObservers.h"
#include "propertylists/KXPropertyList.h"
#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <thread>

namespace {

struct KXPresetServiceTest : testing::Test, KXPresetGroupModelObservingProtocol {
    const QTemporaryDir temporary;
    const QString folder = temporary.path();
    const QString store = QFileInfo(KXPresetGroup::userFolder()).path();
    QStringList notices;
    KXObservers observers;

    KXPresetServiceTest()
    {
        QDir(store).removeRecursively();
        QDir().mkpath(KXPresetGroup::userFolder());
        for (const auto& notice : {kKXAddPresetNotification, kKXRemovePresetNotification})
            observers.add(notice, {}, [this, notice](const std::shared_ptr<KXPreset>& preset) {
                notices << notice + (' ' + preset->name());
            });
        KXPresetService::loadGroups().back()->addObserver(this);
    }
    void didChangePresetGroupContents(KXPresetGroup* group) override
    {
        notices << "changed " + group->identifier();
    }

    static bool import(const QString& path)
    {
        return KXPresetService::importPresetsWithPaths({path}).isEmpty();
    }

    // A look whose filter names a file.
    static QVariantList texture(const QString& path)
    {
        const QVariantMap parameter{{"OptionalDataType", 4}, {"OptionalData", path}};
        const QVariantMap effect{{"Identifier", "VQRLTextureOverlayEffect"},
            {"Parameters", QVariantMap{{"Texture", parameter}}}};
        return {QVariantMap{
            {"Identifier", "TextureOverlayAdjustmentLayer"}, {"Effects", QVariantList{effect}}}};
    }

    // A look with a copy of its texture; the texture's own path exists on no computer.
    QVariantMap look(const QString& name, const QByteArray& contents = "texture")
    {
        makeTree(folder, {{"texture.png", contents.toStdString()}});
        return {{kKXPresetIdentifierKey, name + ".lyrpreset"},
            {"AdjustmentLayers", texture("/elsewhere/leak.png")},
            {"CachedResources", QVariantMap{{"/elsewhere/leak.png", folder + "/texture.png"}}}};
    }

    // A pack of these files as an archive.
    QUrl pack(const QString& name, const QString& groupName, const QStringList& looks)
    {
        const QString path = folder + '/' + name;
        QFile::remove(path);
        QDir().mkpath(path);
        const QVariantMap info{{"GroupName", groupName}, {"Newer", "of a later version"}};
        EXPECT_TRUE(KXPropertyList::write(info, path + "/PresetsInfo.plist"));
        makeTree(path, {{"icon@2x.png", "icon"}, {"run.sh", "evil"}});
        for (const QString& file : looks)
            EXPECT_TRUE(QFile::copy(file, path + '/' + QFileInfo(file).fileName()));
        EXPECT_TRUE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(path)));
        return QUrl::fromLocalFile(path);
    }

    static QStringList names(const KXPresets& presets)
    {
        QStringList names;
        for (const auto& preset : presets)
            names << preset->name();
        return names;
    }
    static QStringList groups()
    {
        QStringList names;
        for (const auto& group : KXPresetService::loadGroups())
            names << group->identifier();
        return names;
    }
    static std::shared_ptr<KXPreset> user(const QString& name)
    {
        for (const auto& preset : KXPresetService::loadPresetsFromGroupIdentifier("Custom"))
            if (preset->name() == name)
                return preset;
        return nullptr;
    }
    static QByteArray textureOf(const std::shared_ptr<const KXPreset>& preset)
    {
        const auto filters = KXLayerManager::createLayersWithPreset(preset, nullptr);
        QFile file(filters.at(0)->effects()[0]->parameterWithIdentifier("Texture")->file());
        return file.exists() && file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
};

}

TEST_F(KXPresetServiceTest, KeepsTheLooksOfTheUser)
{
    const auto preset = KXPresetService::createPresetWithDic(look("Sunset"), 0.7).value();
    const QString uuid = preset->uuid();
    EXPECT_EQ(KXPresetService::extractPresetWithUUID(uuid), preset);
    EXPECT_EQ(preset->amount(), 0.7);
    EXPECT_EQ(preset->name(), "Sunset");
    EXPECT_TRUE(preset->isInContainersGroup());
    EXPECT_EQ(preset->serialize()["AdjustmentLayers"], look("Sunset")["AdjustmentLayers"]);
    EXPECT_EQ(notices, (QStringList{"kKXAddPresetNotification Sunset", "changed Custom"}));
    EXPECT_TRUE(KXPresetService::isPresetNameAlreadyTaken("Sunset"));
    const auto reason = [&](const char* name) {
        return KXPresetService::createPresetWithDic(look(name)).error().text;
    };
    EXPECT_EQ(reason("Sunset"), "This name is already taken");
    for (const char* name : {"../Sunset", "", ".hidden", "B/W"})
        EXPECT_EQ(reason(name), reason("a/b")) << name;

    preset->setAmount(0.4);
    preset->setLayersInfo({{"AdjustmentLayers", QVariantList()}});
    EXPECT_TRUE(KXPresetService::updatePreset(preset));
    preset->setAmount(0.2);
    EXPECT_TRUE(KXPresetService::updatePreset(preset, "Evening"));
    EXPECT_FALSE(KXPresetService::updatePreset(preset, "Evening"));
    EXPECT_EQ(user("Evening"), preset) << "one object for the whole run";
    EXPECT_EQ(preset->uuid(), uuid);
    const Result<Look> stored = readLook(preset->path(), folder);
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->uuid, uuid);
    EXPECT_EQ(stored->amount, 0.4) << "that of its layers";
    EXPECT_EQ(preset->savedAmount(), 0.4);
    EXPECT_EQ(preset->amount(), 0.2) << "for this run";
    EXPECT_EQ(stored->layersInfo["AdjustmentLayers"].toList().size(), 0);

    KXPresetService::setFavorite(true, uuid);
    EXPECT_TRUE(preset->isFavorite());
    KXPresetService::setFavorite(false, uuid);
    EXPECT_FALSE(preset->isFavorite());

    notices.clear();
    EXPECT_TRUE(KXPresetService::deletePreset(preset));
    EXPECT_EQ(notices, (QStringList{"kKXRemovePresetNotification Evening", "changed Custom"}));
    EXPECT_FALSE(KXPresetService::extractPresetWithUUID(uuid));
    EXPECT_FALSE(KXPresetService::updatePreset(preset)) << "a deleted look doesn't come back";
    EXPECT_FALSE(KXPresetService::deletePreset(
        KXPresetService::loadPresetsFromGroupIdentifier("Basic").front()));
}

TEST_F(KXPresetServiceTest, SortsByNameAndAsInTheStore)
{
    for (const char* name : {"Film 2", "Film 1", "Amber"})
        EXPECT_TRUE(KXPresetService::createPresetWithDic(look(name)));
    const KXPresets all = KXPresetService::allPresets();
    EXPECT_EQ(names(all).last(3), (QStringList{"Amber", "Film 1", "Film 2"}));
    EXPECT_EQ(names(KXPresetService::sortedPresetsByName(all)).first(), "Amber");
    EXPECT_EQ(KXPresetService::sortedPresetsByDefault({all.rbegin(), all.rend()}), all);
}

TEST_F(KXPresetServiceTest, TakesLooksFromOutsideWithTheirFiles)
{
    const QString uuid
        = KXPresetService::createPresetWithDic(look("Sunset", "dust")).value()->uuid();
    const QString exported = folder + "/Sunset.lyrpreset";
    ASSERT_TRUE(QFile::copy(user("Sunset")->path(), exported));
    QFile::remove(folder + "/texture.png");
    EXPECT_EQ(textureOf(user("Sunset")), "dust");

    EXPECT_TRUE(import(exported));
    ASSERT_TRUE(user("Sunset 2")) << "the present one stays";
    EXPECT_NE(user("Sunset 2")->uuid(), uuid);
    EXPECT_TRUE(KXPresetService::deletePreset(user("Sunset")));
    EXPECT_TRUE(import(exported));
    EXPECT_EQ(user("Sunset")->uuid(), uuid) << "documents know it again";
    EXPECT_EQ(textureOf(user("Sunset")), "dust");
}

TEST_F(KXPresetServiceTest, ReadsLargeFilesOnce)
{
    ASSERT_TRUE(KXPresetService::createPresetWithDic(look("Sunset", "dust")));
    const QFileInfo file(user("Sunset")->path());
    const QDateTime time = file.lastModified();
    const auto write = [&](const char* contents, const QDateTime& at) {
        QFile changed(file.filePath());
        EXPECT_TRUE(changed.open(QIODevice::ReadWrite) && changed.write(contents) > 0
            && changed.flush() && changed.setFileTime(at, QFile::FileModificationTime));
    };
    const auto texture = [&] {
        const auto read = readStoredLook(QFileInfo(file.filePath()));
        return read ? textureOf(std::make_shared<KXPreset>(*read, "Sunset", "Custom")) : "damaged";
    };
    write("?", time); // damaged, but nobody looks
    EXPECT_EQ(texture(), "dust");
    write("?", time.addSecs(1));
    EXPECT_EQ(texture(), "damaged");
    write("<", time);
    EXPECT_TRUE(
        QFile::remove(user("Sunset")->layersInfo()["CachedResources"].toMap().first().toString()));
    EXPECT_EQ(texture(), "dust") << "the user has tidied up";
}

TEST_F(KXPresetServiceTest, BelievesNoForeignLook)
{
    makeTree(folder, {{"private", "secret"}});
    const QString secret = folder + "/private";
    const auto foreign
        = [](const QString& path, const QVariantMap& copies, const QVariantMap& files) {
              return QVariantMap{{"AdjustmentLayers", texture(path)}, {"CachedResources", copies},
                  {"Resources", files}};
          };
    const struct {
        const char* what;
        QVariant list;
        bool isTaken;
    } cases[] = {
        {"a file of this computer", foreign(secret, {}, {}), true},
        {"as the copy of another", foreign("/a.png", {{"/a.png", secret}}, {}), true},
        {"a name that leads out",
            foreign("/a.png", {{"/a.png", "../evil"}}, {{"../evil", QByteArray("evil")}}), false},
        {"no look", QVariantMap{{"GroupName", "Evil"}}, false},
        {"a list", QVariantList{1, 2}, false},
    };
    const QString path = folder + "/Foreign.lyrpreset";
    for (const auto& [what, list, isTaken] : cases) {
        const Tree before = treeAt(KXFileManager::containerDirectory());
        ASSERT_TRUE(KXPropertyList::write(list, path));
        EXPECT_EQ(import(path), isTaken) << what;
        if (isTaken) {
            EXPECT_EQ(textureOf(user("Foreign")), "") << what;
            EXPECT_TRUE(KXPresetService::deletePreset(user("Foreign")));
        }
        EXPECT_EQ(treeAt(KXFileManager::containerDirectory()), before) << what;
    }
    makeTree(folder, {{"Damaged.lyrpreset", "<plist"}, {"Script.sh", "evil"}});
    for (const char* name : {"/Damaged.lyrpreset", "/Script.sh", "/Missing.lyrpreset"})
        EXPECT_FALSE(import(folder + name)) << name;
}

TEST_F(KXPresetServiceTest, KeepsWhatOnlyALaterVersionKnows)
{
    const QVariantMap steps{{"AdjustmentLayers", QVariantList()}, {"Newer", "steps"}};
    const QVariantList filters{
        QVariantMap{{"Identifier", "Newer"}, {"Effects", QVariantList()}, {"Sublayers", steps}}};
    const QString path = folder + "/Later.lyrpreset";
    ASSERT_TRUE(KXPropertyList::write(
        QVariantMap{{"AdjustmentLayers", filters}, {"Newer", "of a later version"}}, path));
    ASSERT_TRUE(import(path));
    ASSERT_TRUE(KXPresetService::updatePreset(user("Later"), "Renamed"));
    const QVariantMap stored = KXPropertyList::read(user("Renamed")->path())->toMap();
    EXPECT_EQ(stored["AdjustmentLayers"], filters);
    EXPECT_EQ(stored["Newer"], "of a later version");
}

TEST_F(KXPresetServiceTest, TakesPacksAndGivesThemBack)
{
    const QStringList own = groups();
    for (const char* name : {"Amber", "Sunset"})
        ASSERT_TRUE(KXPresetService::createPresetWithDic(look(name)));
    const QString amber = user("Amber")->path(), sunset = user("Sunset")->path();
    notices.clear();
    ASSERT_TRUE(
        KXPresetService::addPresetPackWithContentOfURL(pack("a.lyrpack", "Summer", {amber})));
    EXPECT_EQ(notices, QStringList({"kKXAddPresetNotification Amber", "changed Custom"}));
    EXPECT_EQ(groups(), QStringList("Summer") + own);
    const auto summer = KXPresetService::loadGroups().front();
    EXPECT_EQ(treeAt(summer->path()).size(), 3u) << "only what belongs to a pack";
    EXPECT_EQ(KXPropertyList::read(summer->path() + "/PresetsInfo.plist")->toMap()["Newer"],
        "of a later version");
    const auto first = summer->loadPresets().front();
    EXPECT_FALSE(first->isInContainersGroup());
    EXPECT_NE(first->uuid(), user("Amber")->uuid());
    const QString uuid = first->uuid();

    ASSERT_TRUE(KXPresetService::addPresetPackWithContentOfURL(
        pack("b.lyrpack", "Summer", {first->path(), sunset})));
    EXPECT_EQ(KXPresetService::loadGroups().front(), summer);
    EXPECT_EQ(names(summer->loadPresets()), (QStringList{"Amber", "Sunset"}));
    EXPECT_EQ(summer->loadPresets().front()->uuid(), uuid) << "an update keeps favorites";

    ASSERT_TRUE(
        KXPresetService::addPresetPackWithContentOfURL(pack("Winter.LYRPACK", "", {amber})));
    ASSERT_TRUE(
        KXPresetService::addPresetPackWithContentOfURL(pack("c.lyrpack", "Basic", {amber})));
    for (const char* group : {"Summer", "Winter", "Basic 2"})
        EXPECT_EQ(groups().count(group), 1) << group;
    EXPECT_EQ(KXPresetService::loadPresetsFromGroupIdentifier("Basic").size(), 6u);

    EXPECT_TRUE(KXPresetService::deleteGroup(summer));
    EXPECT_FALSE(groups().contains("Summer"));
    EXPECT_FALSE(KXPresetService::deleteGroup(KXPresetService::loadGroups().back()));
    EXPECT_TRUE(user("Amber"));
}

TEST_F(KXPresetServiceTest, LeavesNothingOfAPackThatItRefuses)
{
    makeTree(folder, {{"Damaged.lyrpreset", "<plist"}, {"no archive.lyrpack", "PK"}});
    const QString amber = folder + "/Amber.lyrpreset", damaged = folder + "/Damaged.lyrpreset";
    ASSERT_TRUE(writeLook({{}, 1, look("Amber", "dust of a pack")}, amber));
    const struct {
        const char* what;
        QUrl url;
    } cases[] = {
        {"a name that leads out", pack("a.lyrpack", "../../evil", {amber})},
        {"a hidden name", pack("b.lyrpack", ".evil", {amber})},
        {"a damaged look", pack("c.lyrpack", "Damaged", {damaged})},
        {"no looks", pack("d.lyrpack", "Empty", {})},
        {"no archive", QUrl::fromLocalFile(folder + "/no archive.lyrpack")},
        {"the name of a link that leads out", pack("f.lyrpack", "Linked", {amber})},
    };
    ASSERT_TRUE(QFile::link(folder, store + "/Linked"));
    const Tree before = treeAt(KXFileManager::containerDirectory());
    for (const auto& [what, url] : cases) {
        EXPECT_FALSE(KXPresetService::addPresetPackWithContentOfURL(url)) << what;
        EXPECT_EQ(treeAt(KXFileManager::containerDirectory()), before) << what;
    }
}

TEST_F(KXPresetServiceTest, WorksForManyThreads)
{
    std::vector<std::thread> workers;
    std::atomic<int> created = 0;
    for (int i = 0; i < 8; ++i)
        workers.emplace_back([&, dictionary = look("Look"), other = look(QString::number(i))] {
            created += KXPresetService::createPresetWithDic(dictionary).has_value();
            created += KXPresetService::createPresetWithDic(other).has_value();
            KXPresetService::allPresets();
        });
    for (std::thread& worker : workers)
        worker.join();
    EXPECT_EQ(created, 9) << "one name is taken once";
    EXPECT_TRUE(notices.isEmpty()) << "they come on the main thread";
    EXPECT_TRUE(processEventsUntil([&] { return notices.size() == 18; }));
}

TEST_F(KXPresetServiceTest, TellsAHostProgram)
{
    const QString path = folder + "/looks.plist";
    ASSERT_TRUE(KXPresetService::storePresetsInfoToPath(path));
    const QVariantMap group = KXPropertyList::read(path)->toList().value(0).toMap();
    const QVariantMap first = group["Presets"].toList().value(0).toMap();
    EXPECT_EQ(group["GroupName"], "Basic");
    EXPECT_EQ(first["Name"], "Image Enhancer");
    EXPECT_TRUE(KXPresetService::extractPresetWithUUID(first["UUID"].toString()));
}
