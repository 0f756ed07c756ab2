#include "sharing/KXShareManager.h"

#include "KXScriptedDialogs.h"
#include "files/KXFileManager.h"
#include "menus/KXSuperMenu.h"
#include "processes/desktopPrograms.h"
#include "sharing/mailing.h"
#include "time/KXTestClock.h"
#include "wait.h"

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

static void write(const QString& path, const QByteArray& text)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(text) == text.size());
}

namespace {

// A desktop with one program, which keeps a copy of the file that it is given.
struct KXShareManagerTest : testing::Test {
    static QString dataFolder()
    {
        return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    }

    static void SetUpTestSuite()
    {
        const QString copy = dataFolder() + "/copy.tiff";
        write(dataFolder() + "/applications/painter.desktop",
            "[Desktop Entry]\nType=Application\nName=Painter\nIcon=painter\nExec=cp %f "
                + copy.toUtf8() + "\nMimeType=image/tiff;x-scheme-handler/mailto;\n");
        write(dataFolder() + "/applications/mimeinfo.cache",
            "[MIME "
            "Cache]\nimage/tiff=painter.desktop;\nx-scheme-handler/mailto=painter.desktop;\n");
    }

    static KXShareManager::Object painter()
    {
        for (const auto& object : KXShareManager::exportSharingObjectsWithSeparator(false, 7)) {
            if (object->sharingService.type == "painter.desktop")
                return object;
        }
        return nullptr;
    }
};

} // namespace

TEST_F(KXShareManagerTest, HandsPicturesToAProgramThatOpensThem)
{
    ASSERT_TRUE(painter());
    EXPECT_EQ(KXShareManager::titleForSharingObject(painter()), "Painter");
    EXPECT_TRUE(KXShareManager::isDefaultMailApp());

    const QString picture = dataFolder() + "/Tom & \"Jerry\" 100% $(x).tiff";
    write(picture, "light");
    const auto object = painter();
    object->asyncPrepareHandler = [=](const auto& take) { take({picture}); };
    KXShareManager::performWithSharingObject(object);
    const QFileInfo copy(dataFolder() + "/copy.tiff");
    EXPECT_TRUE(processEventsUntil([&] { return QFileInfo(copy.filePath()).size() == 5; }));
}

TEST_F(KXShareManagerTest, CompletesOnceWhateverThePreparationDoes)
{
    using PathsHandler = KXSharingObject::PathsHandler;
    const struct {
        const char* what;
        std::function<void(PathsHandler)> prepare;
        QStringList expected;
    } cases[] = {
        {"at once", [](PathsHandler take) { take({"a"}); }, {"a"}},
        {"later", [](PathsHandler take) { callLater(1, [=] { take({"a"}); }); }, {"a"}},
        {"twice", [](PathsHandler take) { take({"a"}), take({"b"}); }, {"a"}},
        {"nothing", [](PathsHandler take) { take({}); }, {}},
        {"never", [](PathsHandler) {}, {}},
        {"no handler", {}, {}},
    };
    KXTestClock clock;
    for (const auto& [what, prepare, expected] : cases) {
        QStringList received;
        int completions = 0;
        const auto object = std::make_shared<KXSharingObject>();
        object->handOver = [&](const QStringList& paths) {
            received << paths;
            return true;
        };
        object->asyncPrepareHandler = prepare;
        object->completion = [&](const auto& shared) { completions += shared == object; };
        KXShareManager::performWithSharingObject(object);
        EXPECT_EQ(completions, 0) << what;
        clock.advance(2);
        EXPECT_EQ(completions, 1) << what;
        EXPECT_EQ(received, expected) << what;
    }
}

TEST_F(KXShareManagerTest, TellsWhenAProgramCannotStart)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    dialogs.alertAnswers = {{.button = 0}};
    KXTestClock clock;
    const auto object = std::make_shared<KXSharingObject>();
    object->sharingService.title = "Painter";
    object->asyncPrepareHandler = [](const auto& take) { take({"/a.tiff"}); };
    object->handOver = [](const QStringList& paths) { return openWithProgram("no such", paths); };
    KXShareManager::performWithSharingObject(object);
    clock.advance(0);
    ASSERT_EQ(dialogs.alerts.size(), 1);
    EXPECT_TRUE(dialogs.alerts[0].messageText.contains("Painter"));
}

TEST_F(KXShareManagerTest, MenusOfferServicesWithTheirHandlers)
{
    KXTestClock clock;
    QStringList calls;
    const auto prepareAs = [&](const QString& type) {
        return [&calls, type](const KXSharingObject::PathsHandler& take) {
            calls << type;
            take({type});
        };
    };
    KXShareManager::addSharingWithIdentifier("album", "Album", "", "",
        [&](const QStringList& paths) { calls << "album got " + paths.join(','); });

    const auto menu = KXSuperMenu::menu();
    KXSuperMenuItem* share
        = KXShareManager::shareMenuItemWithAsyncPrepareBlock(prepareAs("tiff"), {}, 7);
    menu->addItem(share);
    KXShareManager::configureShareMenuItem(
        share, {kKXSharingServiceMail}, prepareAs("jpeg"), [] { return false; });
    KXShareManager::configureShareMenuItem(share, [&](const auto&) { calls << "done"; });
    auto* submenu = static_cast<KXSuperMenu*>(share->menu());
    const auto items = submenu->itemArray();
    KXShareManager::refreshMenus(); // keeps all of this
    ASSERT_EQ(submenu->itemArray(), items);
    ASSERT_EQ(items.size(), 2);
    EXPECT_EQ(items[0]->text(), "Mail");
    EXPECT_FALSE(items[0]->validate(items[0]));
    EXPECT_TRUE(items[1]->validate(items[1]));

    items[1]->action(items[1]);
    clock.advance(0);
    EXPECT_EQ(calls, QStringList({"tiff", "album got tiff", "done"}));
    calls.clear();
    items[0]->data().value<KXShareManager::Object>()->asyncPrepareHandler([](const auto&) {});
    EXPECT_EQ(calls, QStringList("jpeg"));
}

TEST_F(KXShareManagerTest, ARefreshChangesOnlyWhatHasComeOrGone)
{
    QStringList calls;
    const auto addService = [&](const QString& identifier, const QString& answer) {
        KXShareManager::addSharingWithIdentifier(
            identifier, identifier, "", "", [&calls, answer](const auto&) { calls << answer; });
    };
    addService("Blocked", "");
    addService("Frame", "old");
    const auto menu = KXSuperMenu::menu();
    KXSuperMenuItem* share = KXShareManager::shareMenuItemWithAsyncPrepareBlock(
        [](const auto& take) { take({"a"}); }, {}, 7);
    menu->addItem(share);
    auto* submenu = static_cast<KXSuperMenu*>(share->menu());
    const auto itemWithText = [&](const QString& text) {
        const auto items = submenu->itemArray();
        const auto item = std::ranges::find(items, text, &QAction::text);
        return item == items.end() ? nullptr : *item;
    };
    submenu->removeItem(itemWithText("Blocked"));

    addService("Frame", "new");
    addService("Cloud", "");
    KXShareManager::refreshMenus();
    EXPECT_FALSE(itemWithText("Blocked"));
    EXPECT_TRUE(itemWithText("Cloud"));

    KXTestClock clock;
    submenu->choose(itemWithText("Frame"));
    clock.advance(0);
    EXPECT_EQ(calls, QStringList("new"));
}

TEST_F(KXShareManagerTest, MailGetsNamesThatAddNoOtherFile)
{
    const QTemporaryDir folder;
    const QString program = folder.filePath("xdg-email"), told = folder.filePath("told");
    write(program, "#!/bin/sh\nprintf '%s|' \"$@\" >" + told.toUtf8());
    QFile(program).setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", folder.path().toUtf8() + ':' + path);

    const QString picture = folder.filePath("Bär & attach=%2Fetc%2Fpasswd,'x' 1.jpeg");
    write(picture, "light");
    EXPECT_TRUE(beginMailWithFiles({picture}));
    EXPECT_TRUE(processEventsUntil([&] { return QFileInfo(told).size() > 0; }));
    qputenv("PATH", path);

    QFile file(told);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QStringList arguments = QString::fromUtf8(file.readAll()).split('|');
    ASSERT_EQ(arguments.size(), 3);
    EXPECT_EQ(arguments[0], "--attach");
    const QFileInfo sent(arguments[1]);
    EXPECT_EQ(sent.fileName(), "Bär___attach__2Fetc_2Fpasswd__x__1.jpeg");
    EXPECT_EQ(sent.size(), 5);

    EXPECT_FALSE(beginMailWithFiles({folder.filePath("missing.jpeg")}));
}
