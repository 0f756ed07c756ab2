#include "document/KXModeMachine.h"

#include "notifications/KXObservers.h"
#include "tables/KXMode.h"

#include <gtest/gtest.h>

namespace {

constexpr Notice<Transit> transitNotices[] = {kKXTransitStartNotification,
    kKXTransitHideSubbarNotification, kKXTransitPreEscapeNotification,
    kKXTransitPostEscapeNotification, kKXTransitPreEnterNotification,
    kKXTransitPostEnterNotification, kKXTransitEndNotification, kKXForceShowSubbar};

// A machine in some mode, and what it told since.
class ModeMachine : public testing::Test {
protected:
    void SetUp() override
    {
        for (const auto& notice : transitNotices) {
            observers.add(notice, machine, [this, notice](const Transit& transit) {
                heard << notice;
                told[notice] = {transit.fromMode, transit.currentMode, transit.toMode};
            });
        }
        observers.add(kKXTransitChangeCheckNotification, machine, [this](bool appliesChanges) {
            heard << kKXTransitChangeCheckNotification;
            lastApply = appliesChanges;
        });
    }

    void enter(std::initializer_list<quint64> modes)
    {
        for (const quint64 mode : modes)
            ASSERT_TRUE(machine->transitStartWithRelease(mode));
        heard.clear();
    }

    std::shared_ptr<KXModeMachine> machine = std::make_shared<KXModeMachine>();
    QStringList heard;
    QHash<QString, QList<quint64>> told; // from, current and to
    bool lastApply = false;
    KXObservers observers;
};

} // namespace

TEST_F(ModeMachine, RunsItsStepsAndTellsTheModes)
{
    enter({KXModeHand});
    machine->transitStartWithRelease(KXModeCrop);

    EXPECT_EQ(heard,
        QStringList({kKXTransitStartNotification, kKXTransitChangeCheckNotification,
            kKXTransitHideSubbarNotification, kKXTransitPreEscapeNotification,
            kKXTransitPostEscapeNotification, kKXTransitPreEnterNotification,
            kKXTransitPostEnterNotification, kKXTransitEndNotification}));
    EXPECT_EQ(machine->currentMode(), KXModeCrop);
    EXPECT_EQ(told[kKXTransitPreEnterNotification],
        QList<quint64>({KXModeHand, KXModeTransit, KXModeCrop}));
    EXPECT_EQ(
        told[kKXTransitEndNotification], QList<quint64>({KXModeHand, KXModeCrop, KXModeCrop}));
}

TEST_F(ModeMachine, IgnoresStartsThatLeadNowhere)
{
    enter({KXModeHand});
    EXPECT_FALSE(machine->transitStartWithRelease(KXModeHand));
    EXPECT_EQ(heard, QStringList());

    enter({KXModeDodgeBurn});
    EXPECT_TRUE(machine->transitStartWithRelease(KXModeDodgeBurn)) << "effects can be entered anew";
}

TEST_F(ModeMachine, WaitsForEveryHold)
{
    enter({KXModeHand});
    std::shared_ptr<void> slowWork;
    observers.add(kKXTransitPreEscapeNotification, machine, [&] {
        const auto quickWork = machine->transitHold(); // ends inside the post
        slowWork = machine->transitHold();
    });
    machine->transitStartWithRelease(KXModeCrop);
    EXPECT_EQ(heard.last(), kKXTransitPreEscapeNotification);
    EXPECT_EQ(machine->currentMode(), KXModeTransit);

    slowWork.reset();
    EXPECT_EQ(heard.last(), kKXTransitEndNotification);
    EXPECT_EQ(heard.count(kKXTransitPostEscapeNotification), 1);
    EXPECT_EQ(machine->transitHold(), nullptr) << "there is nothing to hold now";
}

TEST_F(ModeMachine, KeepsOthersHoldsWhenAStartIsIgnored)
{
    enter({KXModeHand});
    std::shared_ptr<void> work;
    observers.add(kKXTransitPreEscapeNotification, machine, [&] { work = machine->transitHold(); });
    machine->transitStartWithRelease(KXModeCrop);

    EXPECT_FALSE(machine->transitStartWithRelease(KXModeClone));
    EXPECT_FALSE(machine->transitRevert());
    EXPECT_EQ(heard.last(), kKXTransitPreEscapeNotification) << "the work goes on";
    work.reset();
    EXPECT_EQ(machine->currentMode(), KXModeCrop);
}

TEST_F(ModeMachine, SurvivesAReleaseTooMany)
{
    enter({KXModeHand});
    observers.add(kKXTransitPreEnterNotification, machine, [&] { machine->transitRelease(); });
    machine->transitStartWithRelease(KXModeCrop);
    EXPECT_EQ(machine->currentMode(), KXModeCrop);
}

TEST_F(ModeMachine, ReturnsToTheOldModeAfterACancel)
{
    enter({KXModeErase});
    observers.add(kKXTransitPreEscapeNotification, machine, [&] { machine->transitCancel(); });
    machine->transitStartWithRelease(KXModeHand);

    EXPECT_EQ(machine->currentMode(), KXModeErase);
    EXPECT_EQ(heard.last(), kKXForceShowSubbar);
    EXPECT_FALSE(heard.contains(kKXTransitPostEscapeNotification));
    EXPECT_EQ(told[kKXForceShowSubbar], QList<quint64>({KXModeErase, KXModeErase, KXModeErase}));
    EXPECT_EQ(machine->modeService().modes(), QList<quint64>({KXModeErase}));
}

TEST_F(ModeMachine, ForgetsTheChoiceWithAWayOutThatIsCalledOff)
{
    enter({KXModeErase});
    {
        KXObservers opponent;
        opponent.add(kKXTransitStartNotification, machine, [&] { machine->transitCancel(); });
        machine->onSubbarApplyOrCancel(false);
        EXPECT_EQ(machine->currentMode(), KXModeErase);
    }
    machine->transitStartWithRelease(KXModeHand);
    EXPECT_TRUE(lastApply);
}

TEST_F(ModeMachine, HandsApplyOrCancelToTheTool)
{
    enter({KXModeTransform});
    machine->onSubbarApplyOrCancel(false);
    EXPECT_FALSE(lastApply);
    EXPECT_EQ(machine->currentMode(), KXModeHand);

    enter({KXModeTransform});
    machine->onSubbarApplyOrCancel(true);
    EXPECT_TRUE(lastApply);

    machine->onSubbarApplyOrCancel(false); // already in the hand: nobody asks for the choice
    enter({KXModeErase, KXModeClone});
    EXPECT_TRUE(lastApply) << "nobody cancelled this one";
}

TEST_F(ModeMachine, KeepsACancelWhenApplyIsPressedTooLate)
{
    enter({KXModeTransform});
    std::shared_ptr<void> work;
    observers.add(kKXTransitStartNotification, machine, [&] { work = machine->transitHold(); });
    machine->onSubbarApplyOrCancel(false);
    machine->onSubbarApplyOrCancel(true);
    work.reset();
    EXPECT_FALSE(lastApply);
}

TEST_F(ModeMachine, LetsTheNextTransitBeginAtTheEndOfOne)
{
    enter({KXModeLoad});
    observers.add(kKXTransitEndNotification, machine, [&] {
        if (machine->currentMode() == KXModeHand)
            machine->transitStartWithRelease(KXModeCrop);
    });
    machine->transitStartWithRelease(KXModeHand);
    EXPECT_EQ(machine->currentMode(), KXModeCrop);
    EXPECT_EQ(machine->modeService().modes(), QList<quint64>({KXModeCrop, KXModeHand, KXModeLoad}));
}

TEST_F(ModeMachine, MayEndDuringAStep)
{
    enter({KXModeHand});
    observers.add(kKXTransitPostEnterNotification, {}, [&] { machine.reset(); });
    KXModeMachine* closing = machine.get();
    closing->transitStartWithRelease(KXModeCrop);
    EXPECT_EQ(machine, nullptr);
}

TEST(KXModeService, FindsTheWayBack)
{
    const struct {
        const char* what;
        QList<quint64> entered; // oldest first
        QList<quint64> kept;
        quint64 navigationMode;
    } cases[] = {
        {"a new document", {}, {}, KXModeHand},
        {"effects alone", {1001, 1003}, {1003, 1001}, KXModeHand},
        {"a tool below an effect", {2, 7, 1003}, {1003, 7, 2}, KXModeCrop},
        {"the hand forgets older modes", {1, 1003, 7, 2}, {2, 7}, KXModeHand},
    };
    for (const auto& [what, entered, kept, navigationMode] : cases) {
        KXModeService service;
        for (const quint64 mode : entered)
            service.addMode(mode);
        EXPECT_EQ(service.modes(), kept) << what;
        EXPECT_EQ(service.navigationMode(), navigationMode) << what;
    }
}
