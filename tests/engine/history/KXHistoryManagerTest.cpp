#include "history/KXHistoryManager.h"

#include "PostedNotifications.h"
#include "time/KXTestClock.h"

// A picture that tells its states apart by one number.
class NumberedPicture : public KXHistoryDelegate {
public:
    int number() const { return m_state ? m_state->orientation : 0; }
    void show(int number, const std::optional<HWNCropDescription>& crop = {})
    {
        PictureState state;
        state.orientation = number;
        state.crop = crop;
        m_state = std::make_shared<PictureState>(state);
    }

    PictureState::Ref historySnapshot() const override { return m_state; }
    void restoreHistorySnapshot(PictureState::Ref state) override { m_state = state; }

private:
    PictureState::Ref m_state;
};

class KXHistoryManagerTest : public testing::Test {
protected:
    KXHistoryManagerTest()
    {
        picture->show(1);
        history.setDelegate(picture);
    }

    void change(int number, const char* name = "Change", const char* joinKey = "")
    {
        history.willChange(name, joinKey);
        picture->show(number);
    }

    void endTurn() { clock.advance(0); }

    // "name info:number" of each level, as a jump shows it.
    QStringList levels()
    {
        QStringList all;
        const qint64 current = history.currentLevelOfHistory();
        for (qint64 level = 0; level < history.levelsOfHistory(); ++level) {
            history.setCurrentLevelOfHistory(level);
            all << QString("%1%2:%3").arg(history.actionNameOfLevel(level),
                history.additionalInfoOfLevel(level), QString::number(picture->number()));
        }
        history.setCurrentLevelOfHistory(current);
        return all;
    }

    KXTestClock clock;
    std::shared_ptr<NumberedPicture> picture = std::make_shared<NumberedPicture>();
    KXHistoryManager history;
};

TEST_F(KXHistoryManagerTest, GivesEachChangeItsStep)
{
    history.registerHistoryWithActionName("Named");
    change(2);
    change(3); // still the same turn
    endTurn();
    change(4, "Later");
    change(5, "Alone");
    EXPECT_EQ(levels(), QStringList({"Original:1", "Named:3", "Later:4", "Alone:5"}));
}

TEST_F(KXHistoryManagerTest, JoinsSuccessiveChangesOfOneValue)
{
    change(2, "Opacity", "a");
    endTurn();
    change(3, "Opacity", "a");
    change(4, "Opacity", "b");
    change(5, "Opacity", "a");
    history.saveCurrentSatateIfNeaded(); // what is saved stays as it is
    change(6, "Opacity", "a");
    EXPECT_EQ(
        levels(), QStringList({"Original:1", "Opacity:3", "Opacity:4", "Opacity:5", "Opacity:6"}));
}

TEST_F(KXHistoryManagerTest, RenewsTheInfoOfAValueBeingSet)
{
    for (const char* info : {"10", "20"}) {
        history.registerHistoryWithActionName("Exposure", info);
        change(QString(info).toInt());
        endTurn();
    }
    history.registerHistoryWithActionName("Contrast", "5");
    change(5);
    endTurn();
    history.registerHistoryWithActionName("Exposure", "30");
    change(30);
    EXPECT_EQ(
        levels(), QStringList({"Original:1", "Exposure20:20", "Contrast5:5", "Exposure30:30"}));
}

TEST_F(KXHistoryManagerTest, GivesTheOpenStepWhatChangesWithoutRegistration)
{
    history.registerHistoryWithActionName("Preset");
    history.setDisableHistoryRegistration(true);
    history.setDisableHistoryRegistration(true);
    endTurn();
    history.setDisableHistoryRegistration(false);
    history.registerHistoryWithActionName("Ignored");
    change(2);
    history.setDisableHistoryRegistration(false);
    history.setDisableHistoryRegistration(false); // one too many
    change(3);
    EXPECT_EQ(levels(), QStringList({"Original:1", "Preset:2", "Change:3"}));
}

TEST_F(KXHistoryManagerTest, BeginsWithTheLoadedPicture)
{
    KXHistoryManager fresh;
    const auto loading = std::make_shared<NumberedPicture>();
    fresh.setFirstHistoryStepName("Entered");
    fresh.setDelegate(loading);
    EXPECT_EQ(fresh.levelsOfHistory(), 0);
    fresh.setDisableHistoryRegistration(true);
    loading->show(7);
    fresh.willChange("Workspace");
    loading->show(8);
    EXPECT_EQ(fresh.levelsOfHistory(), 0);
    fresh.setDisableHistoryRegistration(false);
    EXPECT_EQ(fresh.levelsOfHistory(), 1);
    EXPECT_EQ(fresh.actionNameOfLevel(0), "Entered");
    EXPECT_EQ(fresh.currentLevelOfHistory(), fresh.lastSavedLevel()); // nothing to save
}

TEST_F(KXHistoryManagerTest, WalksThroughItsLevels)
{
    change(2, "Two");
    change(3, "Three");
    EXPECT_EQ(history.undoActionName(), "Three");
    history.undo();
    EXPECT_EQ(picture->number(), 2);
    EXPECT_EQ(history.undoActionName(), "Two");
    EXPECT_EQ(history.redoActionName(), "Three");
    history.undo();
    history.undo();
    EXPECT_EQ(picture->number(), 1);
    EXPECT_FALSE(history.canUndo());
    history.redo();
    EXPECT_EQ(picture->number(), 2);

    change(4, "Four"); // cuts off the third
    EXPECT_FALSE(history.canRedo());
    EXPECT_EQ(levels(), QStringList({"Original:1", "Two:2", "Four:4"}));
    history.setCurrentLevelOfHistory(3);
    EXPECT_EQ(history.currentLevelOfHistory(), 2);
}

TEST_F(KXHistoryManagerTest, TellsAboutARestoreInOrder)
{
    change(2);
    const QStringList names{KXHistoryStateWillRestoreNotification,
        KXHistoryStateDidRestoreNotification, kKXImageProcessorHardStateFinishChangeNotification};
    PostedNotifications posted(picture, names);
    KXObservers observers;
    int levelNotices = 0;
    observers.add(KXHistoryCurrentLevelDidChangeNotification, &history, [&] {
        ++levelNotices;
        EXPECT_FALSE(history.applyingHistoryLevel());
        EXPECT_EQ(history.currentLevelOfHistory(), 0);
    });
    observers.add(KXHistoryStateDidRestoreNotification, picture, [&] {
        EXPECT_TRUE(history.applyingHistoryLevel());
        history.willChange("An observer that adapts itself");
    });
    history.undo();
    EXPECT_EQ(posted.take(), names.first(2));
    EXPECT_EQ(levelNotices, 1);
    history.setCurrentLevelOfHistory(0);
    EXPECT_EQ(levelNotices, 2);
    EXPECT_EQ(history.levelsOfHistory(), 2);
}

TEST_F(KXHistoryManagerTest, AnnouncesThatAnotherCropTakesTime)
{
    history.willChange("Crop");
    picture->show(2, HWNCropDescription::descriptionForImageSize({40, 30}));
    const QStringList names{kKXImageProcessorWillRestoreFromCropState,
        KXHistoryStateWillRestoreNotification, KXHistoryStateDidRestoreNotification,
        kKXImageProcessorHardStateFinishChangeNotification};
    PostedNotifications posted(picture, names);
    history.undo();
    EXPECT_EQ(posted.take(), names);
    history.setShowProgressByDefault(false);
    history.redo();
    EXPECT_EQ(posted.take(), names.mid(1, 2));
}

TEST_F(KXHistoryManagerTest, KnowsWhatIsSaved)
{
    change(2);
    change(3);
    history.setLastSavedLevel(2);
    history.undo();
    history.redo();
    EXPECT_EQ(history.lastSavedLevel(), history.currentLevelOfHistory());

    history.undo();
    change(4); // another level 2
    EXPECT_EQ(history.currentLevelOfHistory(), 2);
    EXPECT_EQ(history.lastSavedLevel(), KXNotFound);

    history.setLastSavedLevel(2);
    change(5, "Opacity", "a");
    history.setLastSavedLevel(3);
    change(6, "Opacity", "a");
    EXPECT_NE(history.lastSavedLevel(), history.currentLevelOfHistory());
}

TEST_F(KXHistoryManagerTest, CountsWhatIsStillDrawnAsTheNewestStep)
{
    const auto draw = [this](int number) { change(number, "Drawn", "gradient"); };
    draw(2);
    EXPECT_TRUE(history.canUndo()) << "as the first step";
    EXPECT_EQ(history.undoActionName(), "Drawn");
    EXPECT_NE(history.currentLevelOfHistory(), history.lastSavedLevel());
    history.undo();
    EXPECT_EQ(picture->number(), 1);
    EXPECT_FALSE(history.canUndo());
    history.redo();
    EXPECT_EQ(picture->number(), 2);

    change(3, "Three");
    history.setLastSavedLevel(2);
    history.undo();
    draw(4); // in place of the saved level
    EXPECT_EQ(history.levelsOfHistory(), 3);
    EXPECT_EQ(history.actionNameOfLevel(2), "Drawn");
    EXPECT_EQ(history.lastSavedLevel(), KXNotFound);
    EXPECT_FALSE(history.canRedo());
    history.setCurrentLevelOfHistory(0);
    EXPECT_EQ(levels(), QStringList({"Original:1", "Drawn:2", "Drawn:4"}));

    history.setCurrentLevelOfHistory(2);
    draw(5);
    history.setLastSavedLevel(history.currentLevelOfHistory());
    EXPECT_EQ(history.lastSavedLevel(), history.currentLevelOfHistory());
    EXPECT_EQ(picture->number(), 5);
}

TEST_F(KXHistoryManagerTest, KeepsOrTakesBackWhatChangesTemporarily)
{
    change(2, "Two");
    history.startTemporaryHistoryMode();
    change(3, "Hovered");
    change(4, "Chosen");
    history.applyTemporaryHistory();
    history.cancelTemporaryHistory(); // a menu that closes after its choice
    EXPECT_EQ(picture->number(), 4);

    history.startTemporaryHistoryMode();
    change(5, "Hovered");
    history.cancelTemporaryHistory();
    EXPECT_EQ(picture->number(), 4);

    history.startTemporaryHistoryMode();
    history.applyTemporaryHistory(); // without a change

    history.startTemporaryHistoryMode();
    history.registerHistoryWithActionName("Free Transform: Apply");
    history.setDisableHistoryRegistration(true);
    change(6, "Within");
    history.setDisableHistoryRegistration(false);
    history.applyTemporaryHistory();

    history.startTemporaryHistoryMode();
    change(7, "Hovered");
    history.undo(); // takes back only that
    EXPECT_EQ(picture->number(), 6);
    history.applyTemporaryHistory();
    EXPECT_EQ(
        levels(), QStringList({"Original:1", "Two:2", "Chosen:4", "Free Transform: Apply:6"}));
}
