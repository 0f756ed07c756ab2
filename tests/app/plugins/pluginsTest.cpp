#include "../opening/OpeningTest.h"

#include "defaults/KXUserDefaults.h"
#include "layers/KXLayer.h"
#include "menuItems.h"
#include "plugins/pluginsMenu.h"
#include "plugins/runPlugin.h"

#include <QStandardPaths>

using Helper = KXPSPluginsHelper;

// A plug-in whose program is a line of shell.
static QString makePlugin(
    const QString& path, const QByteArray& work = "", const QByteArray& manifest = "")
{
    QDir().mkpath(path);
    QFile description(path + "/manifest.json"), program(path + "/work");
    EXPECT_TRUE(description.open(QFile::WriteOnly) && program.open(QFile::WriteOnly));
    description.write(
        manifest.isEmpty() ? R"({"name": "Test", "kind": "filter", "program": "work"})" : manifest);
    program.write("#!/bin/sh\n" + work);
    program.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return path;
}

static QStringList namesOf(const QList<Plugin>& plugins)
{
    QStringList names;
    for (const Plugin& plugin : plugins)
        names << QFileInfo(plugin.path).completeBaseName();
    return names;
}

// ---- which there are

TEST(KXPSPluginsHelper, KnowsAPluginByItsManifest)
{
    const struct {
        const char *path, *manifest, *name;
    } cases[] = {
        {"Named.plugin", R"({"name": "Glow", "kind": "filter", "program": "work"})", "Glow"},
        {"Nameless.plugin", R"({"kind": "filter", "program": "work"})", "Nameless"},
        {"Other.plugin", R"({"name": "a", "kind": "export", "program": "work"})", nullptr},
        {"Outside.plugin", R"({"name": "a", "kind": "filter", "program": "../work"})", nullptr},
        {"Empty.plugin", R"({"name": "a", "kind": "filter", "program": "missing"})", nullptr},
        {"Damaged.plugin", R"({"name": )", nullptr},
        {"Helps a Filter.plugin", "", nullptr},
    };
    const QTemporaryDir folder;
    for (const auto& [path, manifest, name] : cases) {
        const auto plugin
            = Helper::pluginInfoAtPath(makePlugin(folder.filePath(path), "", manifest));
        EXPECT_EQ(plugin ? plugin->name : QString(), name) << path;
    }
}

TEST(KXPSPluginsHelper, SearchesFoldersButNoLinksToThem)
{
    const QTemporaryDir folder;
    for (const char* path : {"a/Sky.plugin", "b/c/Sea.plugin", "b/Sky.plugin", "My Veltrix.plugin"})
        makePlugin(folder.filePath(path));
    QFile::link(folder.path(), folder.filePath("b/above"));
    QList<Plugin> found;
    Helper::searchForPSPluginsAtPath(folder.path(), found);
    EXPECT_EQ(namesOf(found), QStringList({"Sky", "Sea"}));
}

TEST(KXPSPluginsHelper, OffersTheLatestAndOnlyWhatIsStillThere)
{
    const QTemporaryDir folder;
    for (const char* name : {"a", "b", "c", "d", "e", "b"}) {
        const auto plugin
            = *Helper::pluginInfoAtPath(makePlugin(folder.filePath(name) + ".plugin"));
        Helper::saveToRecentPluginInfo(plugin);
        Helper::saveToOtherPluginInfo(plugin);
    }
    EXPECT_EQ(namesOf(Helper::recentPluginsInfo()), QStringList({"b", "e", "d", "c"}));
    EXPECT_EQ(namesOf(Helper::otherPluginsInfo()).last(5), QStringList({"a", "b", "c", "d", "e"}));
    QDir(folder.filePath("e.plugin")).removeRecursively();
    EXPECT_EQ(namesOf(Helper::recentPluginsInfo()), QStringList({"b", "d", "c"}));
    EXPECT_FALSE(namesOf(Helper::otherPluginsInfo()).contains("e"));
}

TEST(KXPSPluginsHelper, AProductBringsAPluginOnceItIsInstalled)
{
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    const QString plugins = data.filePath("Tarvell/Veltrix/Plug-Ins/");
    makePlugin(plugins + "Veltrix.plugin");
    data.mkpath(plugins + "Veltrix_of_another_system.plugin");
    const auto path = Helper::products().first().pluginPath;
    EXPECT_EQ(path(), "");

    data.mkpath("applications");
    QFile entry(data.filePath("applications/com.tarvell.veltrixNA.desktop"));
    ASSERT_TRUE(entry.open(QFile::WriteOnly));
    entry.write("[Desktop Entry]\nType=Application\nName=Veltrix\nExec=/bin/true\n");
    entry.close();
    EXPECT_EQ(path(), plugins + "Veltrix.plugin");
    entry.remove();
}

// ---- at work

namespace {

struct PluginTest : OpeningTest {
    PluginTest() { open({photograph("a.tif")}); }

    // Until the window is free again.
    void run(const QByteArray& work)
    {
        runPlugin(document(),
            *Helper::pluginInfoAtPath(makePlugin(folder.filePath("Test.plugin"), work)));
        EXPECT_FALSE(isUsable());
    }
    void wait()
    {
        EXPECT_TRUE(processEventsUntil([&] { return isUsable(); }));
    }
    QStringList files() const // of the history
    {
        return QDir(document()->pictureHistory()->resourcesPath()).entryList(QDir::Files);
    }
};

} // namespace

TEST_F(PluginTest, LaysTheResultAboveAllLayersAsOneStep)
{
    const auto processor = document()->imageProcessor();
    const auto history = document()->pictureHistory();
    const auto adjusted = processor->createLayer();
    adjusted->addLayer(processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "BlackWhiteAdjustmentLayer"));
    processor->setActiveLayer(processor->initialLayer());
    const cv::Mat before = picture();
    const qint64 steps = history->levelsOfHistory();

    const QString told = folder.filePath("told.json");
    run("cp \"$2\" " + told.toUtf8());
    wait();
    EXPECT_EQ(processor->layers().size(), 3);
    EXPECT_EQ(processor->layers().back(), processor->activeLayer());
    EXPECT_EQ(processor->activeLayer()->name(), "Test layer");
    EXPECT_LE(cv::norm(picture(), before, cv::NORM_INF), 257);
    EXPECT_EQ(history->undoActionName(), "New Image Layer: Test layer");
    EXPECT_EQ(history->levelsOfHistory(), steps + 1);
    history->undo();
    EXPECT_EQ(processor->layers().size(), 2);

    QFile description(told);
    ASSERT_TRUE(description.open(QFile::ReadOnly));
    EXPECT_TRUE(description.readAll().contains("a.tif"));
}

TEST_F(PluginTest, AResultOfAnotherShapeCoversAlsoWhatIsCroppedAway)
{
    const auto processor = document()->imageProcessor();
    auto crop = HWNCropDescription::descriptionForImageSize({300, 200});
    crop.setCropRect({0, 0, 100, 60});
    processor->setCropDescription(crop);
    const qint64 steps = document()->pictureHistory()->levelsOfHistory();
    run("cp " + photograph("trimmed.tif", 0, {280, 180}).toUtf8() + " \"$1\"");
    wait();
    const auto layer = processor->activeLayer();
    const QRectF place = layer->affineTransform().mapRect(QRectF({}, layer->imageSize()));
    EXPECT_TRUE(place.adjusted(-0.01, -0.01, 0.01, 0.01).contains(QRectF(0, 0, 300, 200)));
    EXPECT_EQ(place.center(), QPointF(150, 100));
    EXPECT_EQ(document()->pictureHistory()->levelsOfHistory(), steps + 1);
}

TEST_F(PluginTest, TheMenuBeginsWithTheLatest)
{
    auto& defaults = KXUserDefaults::standardUserDefaults();
    for (const char* key : {"KXRecentPluginsInfoKey", "KXOtherPluginsInfoKey"})
        defaults.setObject({}, key);
    const auto titles = [&] {
        QStringList texts;
        const auto menu = pluginsMenu(whileItLives(document()));
        for (const KXSuperMenuItem* item : menu->itemArray())
            texts << item->text();
        return texts;
    };
    EXPECT_EQ(titles().mid(0, 3), QStringList({"Plugins", "Open Plugin...", ""}));

    dialogs.panelAnswers = {{makePlugin(folder.filePath("Test.plugin"))}, {folder.path()}};
    const auto menu = pluginsMenu(whileItLives(document()));
    menu->choose(itemOf(*menu, "Open Plugin..."));
    EXPECT_TRUE(
        processEventsUntil([&] { return document()->imageProcessor()->layers().size() == 2; }));
    wait();
    EXPECT_EQ(titles(), QStringList({"Plugins", "", "Test", "", "Other"}));

    Helper::saveToRecentPluginInfo(
        *Helper::pluginInfoAtPath(makePlugin(folder.filePath("Later.plugin"))));
    const auto shown = pluginsMenu(whileItLives(document()));
    shown->choose(shown->itemArray()[3]); // keeps its place
    wait();
    EXPECT_EQ(namesOf(Helper::recentPluginsInfo()), QStringList({"Later", "Test"}));

    dialogs.alertAnswers = {{}};
    menu->choose(itemOf(*menu, "Open Plugin...")); // a folder that is none
    EXPECT_TRUE(processEventsUntil([&] { return dialogs.alerts.size() == 1; }));
}

TEST_F(PluginTest, LeavesNothingWithoutAResult)
{
    const QStringList filesBefore = files();
    const struct {
        const char* work;
        bool isTold;
    } cases[] = {
        {"exit 1", false}, // the user has cancelled
        {"exit 3", true},
        {"kill -SEGV $$", true},
        {"echo damaged >\"$1\"", true},
    };
    for (const auto& [work, isTold] : cases) {
        dialogs.alerts.clear();
        dialogs.alertAnswers.assign(isTold, {});
        run(work);
        wait();
        EXPECT_EQ(dialogs.alerts.size(), isTold) << work;
        EXPECT_EQ(document()->imageProcessor()->layers().size(), 1) << work;
        EXPECT_FALSE(document()->hasChanges() && document()->pictureHistory()->canUndo()) << work;
        EXPECT_EQ(files(), filesBefore) << work;
    }

    run("touch " + folder.filePath("begun").toUtf8() + "; sleep 100");
    EXPECT_TRUE(processEventsUntil([&] { return QFileInfo::exists(folder.filePath("begun")); }));
    window()->findChild<QAbstractButton*>("cancelButton")->click();
    wait();
    EXPECT_EQ(document()->imageProcessor()->layers().size(), 1);
    EXPECT_EQ(files(), filesBefore);
}
