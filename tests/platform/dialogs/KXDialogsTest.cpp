#include "dialogs/KXDialogs.h"

#include "KXScriptedDialogs.h"
#include "time/KXTestClock.h"
#include "time/threads.h"
#include "wait.h"

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include <unistd.h>

TEST(KXDialogs, AWorkerWaitsForTheAnswer)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    dialogs.alertAnswers = {{.button = 2, .suppressed = true}};

    KXAlertAnswer answer;
    bool isFinished = false;
    performBackgroundBlock(
        [&] { answer = KXDialogs::shared().alertFromWorker({.messageText = "Replace it?"}); },
        [&] { isFinished = true; });
    ASSERT_TRUE(processEventsUntil([&] { return isFinished; }));
    EXPECT_EQ(answer.button, 2);
    EXPECT_TRUE(answer.suppressed);
    EXPECT_EQ(dialogs.alerts.at(0).messageText, "Replace it?");
}

TEST(KXDialogs, ScriptedDialogsAnswerInOrderAndMissAnAnswer)
{
    KXTestClock clock;
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    dialogs.panelAnswers = {{"/pictures/a.jpg", "/pictures/b.jpg"}, {}};
    const auto panel = std::make_shared<KXFilePanel>();
    std::vector<bool> answers;
    const auto ask = [&] {
        dialogs.filePanel(panel, nullptr, [&](bool ok) { answers.push_back(ok); });
        clock.advance(0);
    };
    ask();
    EXPECT_EQ(panel->URLs.size(), 2);
    EXPECT_EQ(panel->directory, "/pictures");
    ask();
    EXPECT_EQ(answers, std::vector({true, false}));
    EXPECT_NONFATAL_FAILURE(KXDialogs::shared().alert({"Why?"}, nullptr, [](auto) {}), "Why?");
    clock.advance(0);
}

namespace {

struct QuittingDialogs : KXScriptedDialogs {
    void alert(const KXAlert&, QWidget*, std::function<void(KXAlertAnswer)>) override
    {
        QCoreApplication::quit();
    }
};

// Ends the program with 0 when neither an open question nor a later one holds it up.
[[noreturn]] void quitWhileAWorkerAsks()
{
    alarm(20);
    KXDialogs::setShared(std::make_unique<QuittingDialogs>());
    int unanswered = 0;
    performBackgroundBlock(
        [&] {
            for (const char* text : {"open", "later"})
                unanswered += KXDialogs::shared().alertFromWorker({text}).button == -1;
        },
        [] {});
    QCoreApplication::exec();
    waitForBackgroundBlocks();
    std::exit(unanswered == 2 ? 0 : 1);
}

} // namespace

TEST(KXDialogsDeathTest, AWorkerDoesNotHoldUpAProgramThatQuits)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process of its own
    EXPECT_EXIT(quitWhileAWorkerAsks(), testing::ExitedWithCode(0), "");
}
