#include "document/KXAppStateService.h"

#include "document/KXImageOrientationModel.h"
#include "editors/KXFilterSettings.h"
#include "files/KXFileManager.h"
#include "looks/KXWorkspaceService.h"
#include "notifications/KXObservers.h"
#include "processor/KXImageProcessor.h"
#include "propertylists/KXPropertyList.h"
#include "tables/KXMode.h"
#include "tables/KXUIMark.h"
#include "time/KXTestClock.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "tools/masks/KXBrushSettings.h"

#include <QTabletEvent>
#include <QWindow>

#include <gtest/gtest.h>

namespace {

class AppState : public testing::Test, public KXAppStateDelegateProtocol {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(KXFileManager::removeIfExistsAtPath(panelsPath()));
        state = newState();
        state->delegate = this;
    }

    static std::shared_ptr<KXAppStateService> newState()
    {
        return std::make_shared<KXAppStateService>();
    }
    static QString panelsPath() { return KXFileManager::containerDirectory() + "/panels.plist"; }
    static QVariantMap savedPanels() { return KXPropertyList::read(panelsPath())->toMap(); }

    void reactionMark(int mark) override { marks << mark; }

    // What the state tells while f runs, with the flags that come along.
    QStringList newsDuring(const std::function<void()>& f)
    {
        QStringList news;
        KXObservers observers;
        for (const char* name :
            {kKXToolbarUpdateNotification, kKXAppStateShowInfoChangeNotification,
                kKXSingleViewModeNotification, kKXCollapseAllFiltersNotification,
                kKXExpandAllFiltersNotification, kKXFilterCatalogDidChangeVisibility,
                KXPresetsShowGroupsPopoverNotification, kKXClippedPixelsModeDidChangeNotification})
            observers.add(name, state, [&, name] { news << name; });
        for (const auto& notice :
            {kKXTopbarPresetsVisibleChangeStateNotification, kKXTopbarCompareNotification})
            observers.add(notice, state,
                [&, notice](bool isOn) { news << notice + (isOn ? " on" : " off"); });
        f();
        return news;
    }

    std::shared_ptr<KXAppStateService> state;
    QList<int> marks;
};

} // namespace

TEST_F(AppState, ShowsAllPanelsAtTheFirstStart)
{
    EXPECT_TRUE(state->isHistogramVisible() && state->isLayersVisible() && state->isPresetsVisible()
        && state->isAdjustersVisible() && state->isImageInfoAvailable());
    EXPECT_FALSE(state->isSingleViewMode());
    EXPECT_EQ(savedPanels(), QVariantMap({{kKXSingleViewModeKey, false}}));
}

TEST_F(AppState, SavesOnlyThePanelThatChanged)
{
    const auto other = newState();
    other->setHistogramVisible(false);
    state->setLayersVisible(false);
    state->setPresetsVisible(false); // for this mode only
    state->setAdjustersVisible(false, true);
    EXPECT_EQ(savedPanels(),
        QVariantMap({{kKXSingleViewModeKey, false}, {kKXHistogramVisibilityKey, false},
            {kKXLayersVisibilityKey, false}, {KXAdjusterVisibilityKey, false}}));
    EXPECT_FALSE(newState()->isHistogramVisible());
    EXPECT_TRUE(newState()->isPresetsVisible());
}

TEST_F(AppState, TellsOfChangedPanels)
{
    EXPECT_EQ(newsDuring([&] {
        state->setHistogramVisible(true); // tells every time: menus follow it
        state->setPresetsVisible(true);
        state->setPresetsVisible(false);
        state->setSingleViewMode(true);
        state->expandAllFilters();
        state->setFilterCatalogVisible(true);
        state->setCompareEnabled(true);
    }),
        QStringList({kKXToolbarUpdateNotification,
            "kKXTopbarPresetsVisibleChangeStateNotification off", kKXCollapseAllFiltersNotification,
            kKXSingleViewModeNotification, kKXExpandAllFiltersNotification,
            kKXFilterCatalogDidChangeVisibility, "kKXTopbarCompareNotification on"}));
    EXPECT_EQ(marks, QList<int>({KXUIIdHisto, KXUIIdPresetsVisible, KXUIIdFilterAdd}));
}

TEST_F(AppState, HidesPanelsWhereAModeHasNone)
{
    state->transitStartWithRelease(KXModeHand);
    state->setPresetsVisible(false);
    state->transitStartWithRelease(KXModeCrop);
    EXPECT_FALSE(state->isAdjustersVisible());

    state->transitStartWithRelease(KXModeHand);
    EXPECT_TRUE(state->isAdjustersVisible());
    EXPECT_FALSE(state->isPresetsVisible()) << "as when the hand was left";

    state->transitStartWithRelease(KXModeVingette);
    state->setAdjustersVisible(false);
    state->transitStartWithRelease(KXModeHand);
    EXPECT_FALSE(state->isAdjustersVisible()) << "an effect leaves the panels as they are";
}

TEST_F(AppState, ShowsClippingMarksOnlyWhereTheyBelong)
{
    state->transitStartWithRelease(KXModeHand);
    state->setHotPixelsShown(true);
    state->transitStartWithRelease(KXModeCrop);
    EXPECT_FALSE(state->isClippedPixelsShown());
    EXPECT_EQ(newsDuring([&] { state->setClippedPixelsShown(true); }),
        QStringList(kKXClippedPixelsModeDidChangeNotification))
        << "for the button that was pressed";
    EXPECT_FALSE(state->isClippedPixelsShown());

    state->transitStartWithRelease(KXModeBrush);
    EXPECT_TRUE(state->isHotPixelsShown());
    EXPECT_FALSE(state->isColdPixelsShown());
}

TEST_F(AppState, SetsUpTheWindowForTheChosenUserLevel)
{
    const struct {
        quint64 level;
        bool adjusters, histogram;
        const char* workspace;
    } cases[] = {
        {1, false, false, "untouched"}, {2, true, false, "essentials"}, {3, true, true, "default"}};
    for (const auto& [level, adjusters, histogram, workspace] : cases) {
        KXWorkspaceService::saveDefaultWorkspaceByIdentifier("untouched");
        state->transitStartWithRelease(KXModeOnboarding);
        state->userLevel = level;
        state->adjustPanelsForUserLevels();
        const QStringList news = newsDuring([&] { state->transitStartWithRelease(KXModeHand); });
        EXPECT_EQ(news.count(KXPresetsShowGroupsPopoverNotification), 1) << level;
        EXPECT_EQ(state->userLevel, 0);
        EXPECT_TRUE(state->isPresetsVisible()) << level;
        EXPECT_EQ(state->isAdjustersVisible(), adjusters) << level;
        EXPECT_EQ(state->isHistogramVisible(), histogram) << level;
        EXPECT_EQ(KXWorkspaceService::defaultWorkspaceIdentifier(), workspace) << level;
    }
    KXWorkspaceService::saveDefaultWorkspaceByIdentifier({});
}

TEST_F(AppState, AnswersSettingsOnlyOfTheCurrentEffect)
{
    state->currentModeFilterSettings = std::make_shared<KXFilterSettings>();
    EXPECT_EQ(state->effectSettings<KXFilterSettings>(), state->currentModeFilterSettings);
    EXPECT_EQ(state->effectSettings<KXDodgeBurnSettings>(), nullptr);
}

TEST_F(AppState, InvertsTheBrushWhileAltIsHeld)
{
    QWidget window;
    window.show();
    const auto press = [&](QEvent::Type type) {
        QKeyEvent event(
            type, Qt::Key_Alt, type == QEvent::KeyPress ? Qt::NoModifier : Qt::AltModifier);
        QCoreApplication::sendEvent(window.windowHandle(), &event);
    };
    state->transitStartWithRelease(KXModeHand);
    press(QEvent::KeyPress);
    EXPECT_FALSE(state->settings<KXBrushSettings>()->isEraseBrush());
    press(QEvent::KeyRelease);

    state->transitStartWithRelease(KXModeBrush);
    press(QEvent::KeyPress);
    EXPECT_TRUE(state->settings<KXBrushSettings>()->isEraseBrush());
    press(QEvent::KeyRelease);
    EXPECT_FALSE(state->settings<KXBrushSettings>()->isEraseBrush());

    press(QEvent::KeyPress);
    QEvent deactivated(QEvent::ApplicationDeactivate);
    QCoreApplication::sendEvent(qApp, &deactivated);
    EXPECT_FALSE(state->settings<KXBrushSettings>()->isEraseBrush())
        << "the release went elsewhere";

    press(QEvent::KeyPress);
    state->transitStartWithRelease(KXModeHand);
    EXPECT_FALSE(state->settings<KXBrushSettings>()->isEraseBrush())
        << "the release comes in another mode";
}

TEST_F(AppState, LeavesTheBrushAloneWhileControlBeginsACommand)
{
    KXTestClock clock;
    QWidget window;
    window.show();
    const auto send = [&](QEvent::Type type, Qt::Key key, Qt::KeyboardModifiers modifiers) {
        QKeyEvent event(type, key, modifiers);
        QCoreApplication::sendEvent(window.windowHandle(), &event);
        return state->settings<KXBrushSettings>()->isEraseBrush();
    };
    state->transitStartWithRelease(KXModeBrush);
    send(QEvent::KeyPress, Qt::Key_Control, Qt::NoModifier);
    send(QEvent::KeyPress, Qt::Key_Z, Qt::ControlModifier);
    clock.advance(1);
    EXPECT_FALSE(send(QEvent::KeyRelease, Qt::Key_Z, Qt::ControlModifier)) << "still held";
    EXPECT_FALSE(send(QEvent::KeyRelease, Qt::Key_Control, Qt::ControlModifier));

    send(QEvent::KeyPress, Qt::Key_Control, Qt::NoModifier);
    clock.advance(1);
    EXPECT_TRUE(state->settings<KXBrushSettings>()->isEraseBrush());
    EXPECT_FALSE(send(QEvent::KeyPress, Qt::Key_Z, Qt::ControlModifier)) << "a late command";
}

TEST_F(AppState, ErasesWithTheOtherEndOfAPen)
{
    const QPointingDevice eraser("pen", 1, QInputDevice::DeviceType::Stylus,
        QPointingDevice::PointerType::Eraser, QInputDevice::Capability::Pressure, 1, 1);
    const auto bring = [&](QEvent::Type type) {
        QTabletEvent event(type, &eraser, {}, {}, 0, 0, 0, 0, 0, 0, {}, {}, {});
        QCoreApplication::sendEvent(qApp, &event);
    };
    state->transitStartWithRelease(KXModeBrush);
    bring(QEvent::TabletEnterProximity);
    EXPECT_TRUE(state->settings<KXBrushSettings>()->isEraseBrush());
    bring(QEvent::TabletLeaveProximity);
    EXPECT_FALSE(state->settings<KXBrushSettings>()->isEraseBrush());

    bring(QEvent::TabletEnterProximity);
    state->transitStartWithRelease(KXModeHand);
    bring(QEvent::TabletLeaveProximity);
    EXPECT_FALSE(state->settings<KXBrushSettings>()->isEraseBrush()) << "left in another mode";
}

TEST(KXImageOrientationModel, FollowsItsPicture)
{
    struct Watcher : KXImageOrientationModel::Observer {
        QList<int> heard;
        void imageOrientationDidChange(KXImageOrientationModel* model) override
        {
            heard << model->orientation();
        }
    } watcher;
    KXImageOrientationModel model;
    model.addObserver(&watcher);
    EXPECT_EQ(model.orientation(), 0);

    const auto first = std::make_shared<KXImageProcessor>(),
               second = std::make_shared<KXImageProcessor>();
    model.setProcessor(first);
    first->rotateFlip(Turn::Left);
    model.setProcessor(second);
    first->rotateFlip(Turn::Left);
    second->rotateFlip(Turn::Right);
    EXPECT_EQ(watcher.heard, QList<int>({8, 6}));
}
