#include "presets/importLooks.h"

#include "../../platform/files/trees.h"
#include "KXScriptedDialogs.h"
#include "defaults/KXUserDefaults.h"
#include "files/KXFileManager.h"
#include "looks/KXPresetService.h"
#include "lyr2017Look.h"
#include "presets/KXLyr2017PresetsMigrationService.h"
#include "presets/LookList.h"
#include "wait.h"

#include <QWidget>

namespace {

struct ImportLooksTest : testing::Test {
    const QString userData = QFileInfo(KXFileManager::containerDirectory()).path();
    const QString oldPrograms = "H7QW2KZ9NC.com.tarvell.lyrafen2017";
    const std::string look = lyr2017Look({{"VQRLToneEffect", QVariantMap()}}).toStdString();
    QWidget window;
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();

    ImportLooksTest() { clear(); }
    ~ImportLooksTest() override { clear(); }
    void clear() const
    {
        QDir(QFileInfo(KXPresetGroup::userFolder()).path()).removeRecursively();
        for (const QString& folder : QDir(userData).entryList({oldPrograms + '*'}))
            QDir(userData + '/' + folder).removeRecursively();
        KXUserDefaults::standardUserDefaults().setObject({}, "kKXLyr2017PresetMigtaitionLastImportedPathsKey");
        forgetOffer();
    }
    static void forgetOffer()
    {
        KXUserDefaults::standardUserDefaults().setObject(
            {}, "kKXLyr2017PresetMigraitionAlertWasShownKey");
    }

    // What was asked and told, when this many answers are given.
    QStringList alertsAfter(const std::deque<KXAlertAnswer>& answers)
    {
        dialogs.alerts.clear();
        dialogs.alertAnswers = answers;
        KXLyr2017PresetsMigrationService::migrateIfNeeded(&window);
        EXPECT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
        QStringList texts;
        for (const KXAlert& alert : dialogs.alerts)
            texts << alert.messageText.first(20) + alert.informativeText.section('\n', 0, 0);
        return texts;
    }
    static QStringList ownLooks()
    {
        QStringList names;
        for (const auto& preset : KXPresetService::loadPresetsFromGroupIdentifier("Custom"))
            names << preset->name();
        return names;
    }
};

}

TEST_F(ImportLooksTest, OffersTheLooksOfLyrafen2017Once)
{
    const QString offer = "We’ve found custom p";
    const auto folders = [this] { // what lies deeper may be the history of earlier pictures
        return QDir(userData).entryList() + QDir(KXFileManager::containerDirectory()).entryList();
    };
    const QStringList before = folders();
    EXPECT_EQ(alertsAfter({}), QStringList());
    EXPECT_EQ(folders(), before) << "looking makes no folders";

    const QString presets = userData + '/' + oldPrograms + "basic/Presets";
    makeTree(presets, {{"Dusk.klp", look}, {"Noon.klp", "?"}});
    EXPECT_EQ(alertsAfter({{.button = 0}}), QStringList(offer));
    EXPECT_EQ(alertsAfter({}), QStringList()) << "it was refused";
    EXPECT_EQ(ownLooks(), QStringList());

    forgetOffer();
    EXPECT_EQ(
        alertsAfter({{.button = 1}, {}}), QStringList({offer, "These looks could noNoon.klp"}));
    EXPECT_EQ(ownLooks(), QStringList("Dusk"));
    EXPECT_EQ(LookList::remembered(), userGroupIdentifier) << "the next picture shows them";
    EXPECT_EQ(importedLyr2017Looks().first(1), QStringList(presets + "/Dusk.klp"));

    forgetOffer();
    QFile::remove(presets + "/Noon.klp");
    EXPECT_EQ(alertsAfter({}), QStringList()) << "what has become a look isn't new";
}

TEST_F(ImportLooksTest, TakesFilesFoldersAndPacks)
{
    const QTemporaryDir folder;
    makeTree(folder.path(),
        {{"Dusk.klp", look}, {"more/Dawn.KLP", look}, {"more/notes.txt", ""}, {"empty/", ""}});
    dialogs.panelAnswers = {{folder.filePath("Dusk.klp"), folder.filePath("more")}};
    askForLooks(&window);
    ASSERT_TRUE(processEventsUntil([] { return ownLooks().size() == 2; }));
    EXPECT_EQ(ownLooks(), QStringList({"Dawn", "Dusk"}));

    dialogs.alertAnswers = {{}, {}};
    importLooks({folder.filePath("empty")}, &window);
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alerts.size() == 1; }));
    EXPECT_EQ(dialogs.alerts[0].informativeText, "empty\n\nThe folder holds no looks.");
    dialogs.panelAnswers = {{folder.filePath("Dusk.klp")}};
    addCustomPresetPack(&window);
    ASSERT_TRUE(processEventsUntil([&] { return dialogs.alerts.size() == 2; }));
    EXPECT_EQ(dialogs.alerts[1].messageText, "Oops. Something went wrong.");
}

TEST_F(ImportLooksTest, PassesOverWhatComesAlongWithLooks)
{
    const QTemporaryDir folder;
    makeTree(
        folder.path(), {{"Noon.LYRPRESET", "?"}, {"sea.jpg", "a photograph"}, {"Dusk.klp", look}});
    dialogs.alertAnswers = {{}};
    openLooks({folder.filePath("Noon.LYRPRESET"), folder.filePath("sea.jpg"),
                  folder.filePath("Dusk.klp")},
        &window);
    ASSERT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); }));
    EXPECT_EQ(ownLooks(), QStringList("Dusk"));
    EXPECT_EQ(dialogs.alerts[0].informativeText.section("\n\n", 0, 0), "Noon.LYRPRESET");
}
