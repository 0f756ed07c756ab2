#include "processes/runProcess.h"

#include "time/threads.h"
#include "wait.h"

#include <QFile>

#include <gtest/gtest.h>

#include <optional>

class RunProcess : public testing::Test {
protected:
    std::shared_ptr<KXCancelable> run(const QString& program, const QStringList& arguments)
    {
        return runProcess(
            program, arguments,
            [this](int status) {
                EXPECT_TRUE(isMainThread() && !exitStatus);
                exitStatus = status;
            },
            [this](const QString& line) { lines << line; });
    }

    bool waitForAnswer()
    {
        return processEventsUntil([this] { return exitStatus.has_value(); });
    }

    std::optional<int> exitStatus;
    QStringList lines;
};

TEST_F(RunProcess, AnswersOnceInEveryCase)
{
    const struct {
        const char* what;
        QString program;
        QStringList arguments;
        int exitStatus;
        QStringList lines;
    } cases[] = {
        {"arguments that a shell would change", "printf", {"%s\n", "a  b", "$HOME;*"}, 0,
            {"a  b", "$HOME;*"}},
        {"a last line without its end", "printf", {"\n1\n2"}, 0, {"", "1", "2"}},
        {"a line that hardly ends", "sh",
            {"-c", "head -c 9999999 /dev/zero | tr '\\0' a; echo; echo b"}, 0,
            {QString(65536, 'a'), "b"}},
        {"nothing to read", "cat", {}, 0, {}},
        {"a failure", "sh", {"-c", "echo half; exit 3"}, 3, {"half"}},
        {"a crash", "sh", {"-c", "kill -SEGV $$"}, -1, {}},
        {"a missing program", "/no/such/program", {}, -1, {}},
        {"no program", "", {}, -1, {}},
    };
    for (const auto& [what, program, arguments, status, expectedLines] : cases) {
        exitStatus.reset();
        lines.clear();
        run(program, arguments);
        EXPECT_FALSE(exitStatus) << what;
        ASSERT_TRUE(waitForAnswer()) << what;
        EXPECT_EQ(*exitStatus, status) << what;
        EXPECT_EQ(lines, expectedLines) << what;
    }
}

TEST_F(RunProcess, TellsLinesAtOnceAndEndsWhenCancelled)
{
    const auto endless = run("sh", {"-c", "tail -f /dev/null & echo $!; wait"});
    EXPECT_TRUE(processEventsUntil([this] { return lines.size() == 1; }));
    EXPECT_FALSE(exitStatus);
    endless->cancel();
    EXPECT_FALSE(exitStatus);
    EXPECT_TRUE(waitForAnswer());
    EXPECT_EQ(exitStatus, -1);
    endless->cancel();
    QFile startedByIt("/proc/" + lines[0] + "/cmdline"); // empty once it has ended
    EXPECT_TRUE(processEventsUntil([&] {
        startedByIt.close();
        return !startedByIt.open(QFile::ReadOnly) || startedByIt.readAll().isEmpty();
    }));

    exitStatus.reset();
    run("tail", {"-f", "/dev/null"})->cancel();
    EXPECT_TRUE(waitForAnswer());
    EXPECT_EQ(exitStatus, -1);
}
