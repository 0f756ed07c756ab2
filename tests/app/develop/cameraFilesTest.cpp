#include "../opening/OpeningTest.h"

#include "defaults/KXUserDefaults.h"
#include "develop/KXRawDevelopViewController.h"
#include "document/RWCommon.h"
#include "effects/KXDCPHelper.h"
#include "export/saving.h"
#include "filters/KXAdjustListViewController.h"
#include "history/KXHistoryManager.h"
#include "looks/KXWorkspaceService.h"
#include "menuItems.h"
#include "negative.h"
#include "time/threads.h"
#include "tools/pipette/WhiteBalancePick.h"

namespace {

constexpr char camera[] = "Synthetic Small One";

// A camera file whose scene is a grey wall in warm light, above one in cold light, and its row in
// the list.
class CameraFilesTest : public OpeningTest {
protected:
    CameraFilesTest()
    {
        for (const QVariantMap& profile : KXDCPHelper::reloadUserDCPs())
            QFile::remove(profile[KXDCPPathKey].toString());
        KXDCPHelper::reloadUserDCPs();
        KXDCPHelper::setAsDefaultDcpInfo({}, camera, {});
        open({wall("wall.dng", 1)});
        EXPECT_TRUE(processEventsUntil([&] { return profileButton() != nullptr; }));
        history = document()->historyManager();
    }

    QString wall(const QString& name, double exposure) const
    {
        constexpr int width = 240, height = 160;
        std::vector<quint16> numbers;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                numbers.push_back(y < height / 2
                        ? negative::number(x, y, {0.3 * exposure, 0.2 * exposure, 0.12 * exposure})
                        : negative::number(
                            x, y, {0.12 * exposure, 0.2 * exposure, 0.3 * exposure}));
        return written(name,
            tiffBytes(negative::entries(width, height),
                {reinterpret_cast<const char*>(numbers.data()), qsizetype(numbers.size() * 2)}));
    }

    QString written(const QString& name, const QByteArray& bytes) const
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(bytes);
        return file.fileName();
    }
    QString profile(const QString& name, double brightness) const
    {
        return written(name,
            tiffBytes({{50708, tiffText(camera)}, {51109, {TiffEntry::Signed, {brightness}}}}, {},
                0x4352));
    }

    KXSOutlineView& list() const
    {
        return *dynamic_cast<KXSOutlineView*>(window()->findChild<QWidget*>("outlineView"));
    }
    KXFilterViewController& row(int index) const
    {
        return *dynamic_cast<KXFilterViewController*>(list().items()[index]);
    }
    MenuButton* profileButton() const
    {
        return dynamic_cast<MenuButton*>(window()->findChild<QWidget*>("dcpButton"));
    }
    KXSuperMenu& openMenu() const
    {
        profileButton()->click();
        return *profileButton()->menu();
    }
    void choose(const QString& title) const
    {
        KXSuperMenu& menu = openMenu();
        menu.choose(itemOf(menu, title));
    }
    bool shows(const QString& profileName) const
    {
        return processEventsUntil([&] { return profileButton()->text() == profileName; });
    }
    void load(const QString& path)
    {
        dialogs.panelAnswers = {{path}};
        choose("Load Custom DCP Profile…");
        EXPECT_TRUE(processEventsUntil([&] { return dialogs.panelAnswers.empty(); }));
        waitForBackgroundBlocks();
        QCoreApplication::processEvents();
    }

    std::shared_ptr<KXHistoryManager> history;
};

}

TEST_F(CameraFilesTest, TheirDevelopmentStaysTheFirstFilter)
{
    const auto order = [&] {
        QStringList names;
        for (int i = 0; i < 3; ++i)
            names << row(i).filter().filterName();
        return names;
    };
    const QStringList first{"RAW Develop", "Tone", "White Balance"};
    EXPECT_EQ(order(), first);
    list().dropItem(0, 2);
    list().dropItem(2, 0);
    EXPECT_EQ(order(), first);
    EXPECT_FALSE(row(0).filter().canDuplicate());
    row(0).menuController.showMenuOn(row(0).view());
    EXPECT_EQ(row(0).menuController.menu()->itemArray().size(), 1) << "nothing but Reset";
    row(0).menuController.menu()->hideAll();

    dialogs.alertAnswers = {{.button = 2}}; // Don't Save
    open({photograph("wall.jpg")});
    EXPECT_TRUE(processEventsUntil([&] { return order().front() == "Tone"; }));
}

TEST_F(CameraFilesTest, HaveTheirDevelopmentAlsoWhenMerged)
{
    const QStringList exposures{wall("dark.dng", 0.25), wall("bright.dng", 1)};
    const auto openMerged = [&] {
        open(exposures);
        const auto development = document()->imageProcessor()->initialLayer()->developLayer();
        EXPECT_TRUE(processEventsUntil([&] { return row(0).filter().layer() == development; }));
        EXPECT_FALSE(document()->isDocumentEdited());
        return development;
    };
    const auto development = openMerged();
    const cv::Mat developed = picture();
    development->setEnabled(false);
    EXPECT_EQ(cv::norm(developed, picture(), cv::NORM_INF), 0);
    development->setEnabled(true);

    load(profile("Bright.dcp", 1));
    ASSERT_TRUE(shows("Bright"));
    choose("Set as Default for This Camera");
    dialogs.alertAnswers = {{.button = 2}}; // Don't Save
    openMerged();
    EXPECT_TRUE(shows("Bright"));
}

TEST_F(CameraFilesTest, ShowProfilesOnTrial)
{
    load(profile("Bright.dcp", 1));
    ASSERT_TRUE(shows("Bright"));
    const qint64 steps = history->currentLevelOfHistory();
    KXSuperMenu& menu = openMenu();
    EXPECT_TRUE(itemOf(menu, "Bright")->isChecked());
    KXSuperMenuItem* builtIn = itemOf(menu, "Veltrix Default");
    builtIn->highlightAction(builtIn);
    EXPECT_TRUE(shows("Veltrix Default"));
    menu.hideAll();
    EXPECT_TRUE(shows("Bright"));
    EXPECT_EQ(history->currentLevelOfHistory(), steps);

    choose("Veltrix Default");
    EXPECT_TRUE(shows("Veltrix Default"));
    EXPECT_EQ(history->currentLevelOfHistory(), steps + 1);
    EXPECT_EQ(history->undoActionName(), "Camera Profile: Veltrix Default");
    history->undo();
    EXPECT_TRUE(shows("Bright"));
}

TEST_F(CameraFilesTest, AreResetToHowTheyWereOpened)
{
    auto* resetAll = window()->findChild<QAbstractButton*>("restartEffectsButton");
    load(profile("Bright.dcp", 1));
    ASSERT_TRUE(shows("Bright"));
    const auto* reset = row(0).headerController().resetButton;
    EXPECT_TRUE(reset->isEnabled() && resetAll->isEnabled());
    KXSuperMenu& menu = openMenu();
    KXSuperMenuItem* passed = itemOf(menu, "Veltrix Default");
    passed->highlightAction(passed);
    EXPECT_TRUE(shows("Veltrix Default"));
    menu.choose(itemOf(menu, "Set as Default for This Camera"));
    EXPECT_FALSE(reset->isEnabled() || resetAll->isEnabled());
    EXPECT_TRUE(shows("Bright"));
    dialogs.alertAnswers = {{.button = 2}}; // Don't Save
    open({wall("other.dng", 1)});
    const auto opened = document()->imageProcessor()->initialLayer()->developLayer();
    const KXFilterModel& development = row(0).filter();
    ASSERT_TRUE(processEventsUntil([&] { return development.layer() == opened; }));
    ASSERT_TRUE(shows("Bright"));

    const auto lens = opened->effects().front();
    const double fringes = lens->parameterWithIdentifier("ChromaticAberrationOn")->value();
    EXPECT_GT(fringes, 0) << "removed from the beginning";
    const std::function<void()> changes[] = {
        [&] { lens->parameterWithIdentifier("Vertical")->setValue(20); },
        [&] { lens->parameterWithIdentifier("ChromaticAberrationOn")->setValue(0); },
        [&] { choose("Veltrix Default"); },
    };
    for (const auto& change : changes) {
        EXPECT_FALSE(development.changesPicture() || resetAll->isEnabled());
        change();
        EXPECT_TRUE(development.changesPicture() && resetAll->isEnabled());
        resetAll->click();
    }
    EXPECT_FALSE(development.changesPicture());
    EXPECT_TRUE(shows("Bright"));
    EXPECT_EQ(lens->parameterWithIdentifier("Vertical")->value(), 0);
    EXPECT_EQ(lens->parameterWithIdentifier("ChromaticAberrationOn")->value(), fringes);

    const QWidget* amount = list().items().back()->view();
    EXPECT_TRUE(amount->isVisible());
    document()->imageProcessor()->activeLayer()->setWorkspace(
        KXWorkspaceService::loadEmptyWorkspace());
    EXPECT_TRUE(processEventsUntil([&] { return !amount->isVisible(); }))
        << "of the filters behind the development";
    EXPECT_TRUE(window()->findChild<QAbstractButton*>("saveButton")->isEnabled()) << "as a look";
}

TEST_F(CameraFilesTest, TakeOnlyProfilesThatWork)
{
    const auto problemWith = [&](const QString& path) {
        dialogs.alerts.clear();
        dialogs.alertAnswers = {{.button = 0}};
        load(path);
        EXPECT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); }));
        return dialogs.alerts.front().informativeText;
    };
    EXPECT_EQ(
        problemWith(written("Damaged.dcp", "no profile")), "The camera profile can't be read.");
    EXPECT_TRUE(shows("Veltrix Default"));
    EXPECT_EQ(KXDCPHelper::userDCPs().size(), 0);

    const QString bright = profile("Bright.dcp", 1);
    load(bright);
    EXPECT_TRUE(shows("Bright"));
    EXPECT_EQ(problemWith(bright), "DCP with the same name already exists");
    EXPECT_TRUE(shows("Bright"));

    dialogs.alertAnswers = {{.button = 0}};
    KXSuperMenu& menu = openMenu();
    itemOf(menu, "Bright")->rowView()->findChild<QAbstractButton*>("deleteButton")->click();
    EXPECT_TRUE(shows("Veltrix Default"));
    EXPECT_EQ(KXDCPHelper::userDCPs().size(), 0);
}

TEST_F(CameraFilesTest, KeepTheirProfileAndGiveItToTheNext)
{
    load(profile("Bright.dcp", 1));
    ASSERT_TRUE(shows("Bright"));
    choose("Set as Default for This Camera");
    const QString kept = folder.filePath("kept.lyh");
    const cv::Mat before = picture();
    KXUserDefaults::standardUserDefaults().setObject(true, "KXSaveWarningWasShowKey");
    dialogs.panelAnswers = {{kept}};
    bool isSaved = false;
    saveDocumentAs(document(), [&](bool ok) { isSaved = ok; });
    ASSERT_TRUE(processEventsUntil([&] { return isSaved; }));

    open({folder.filePath("wall.dng")});
    EXPECT_TRUE(shows("Bright")) << "photographs of this camera begin with it";
    QFile::remove(KXDCPHelper::userDCPs().front()[KXDCPPathKey].toString());
    openFiles({kept});
    ASSERT_TRUE(processEventsUntil([&] { return document()->fileURL().fileName() == "kept.lyh"; }));
    ASSERT_TRUE(isPictureShown());
    EXPECT_TRUE(shows("Bright"));
    EXPECT_TRUE(processEventsUntil([&] { return !row(0).filter().changesPicture(); }))
        << "it is as when it was opened first";
    EXPECT_EQ(cv::norm(before, picture(), cv::NORM_INF), 0);
}

TEST_F(CameraFilesTest, GetTheirWhiteBalanceFromTheLightOfTheScene)
{
    const auto development = document()->imageProcessor()->activeLayer()->developLayer();
    WhiteBalancePick pick;
    pick.effect = RWCommon::effectWithEffectIdentifier("VQRLRawWhiteBalanceEffect", development);
    pick.layer = pick.effect->parent();
    // What comes later has no part in it.
    RWCommon::effectWithEffectIdentifier("VQRLRawDevelopCommonEffect", development)
        ->parameterWithIdentifier("Exposure")
        ->setValue(-60);
    bool isPicked = false;
    const KXGuard guard;
    pick.setHotSpot({120, 130}, document(), guard, [&] { isPicked = true; });
    ASSERT_TRUE(processEventsUntil([&] { return isPicked; }));
    const auto wall = picture().at<cv::Vec<quint16, 3>>(30, 120);
    EXPECT_NEAR(wall[0], wall[1], 700);
    EXPECT_NEAR(wall[2], wall[1], 700);
    EXPECT_LT(pick.effect->parameterWithIdentifier("Temperature")->value(), 5000);

    pick.effect->resetParams();
    for (QWidget* view : row(0).view()->findChildren<QWidget*>("sliderView")) {
        const auto& slider = dynamic_cast<KXSSliderView&>(*view);
        if (slider.titleString() == "Temperature") {
            EXPECT_NE(slider.shownText(), "") << "that of the photograph";
        }
    }

    row(0).view()->findChild<QAbstractButton*>("operationButton")->click();
    ASSERT_TRUE(processEventsUntil([&] { return mode() == KXModePipette; }));
    development->setHidden(true);
    EXPECT_TRUE(processEventsUntil([&] { return mode() == KXModeHand; }));
}
