#include "processes/applications.h"

#include "processes/desktopEntry.h"
#include "wait.h"

#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

static void write(const QString& path, const QByteArray& text)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(text);
}

TEST(DesktopEntry, GivesTheCommand)
{
    const struct {
        QByteArray exec;
        QStringList command;
    } cases[] = {
        {"editor", {"editor"}},
        {"editor  --new %F --icon=%i %%1", {"editor", "--new", "--icon=", "%1"}},
        {R"("/opt/My Editor/run" "" "a;b" %U)", {"/opt/My Editor/run", "", "a;b"}},
        {R"(editor "\\$5 \\"now\\" C:\\\\x")", {"editor", R"($5 "now" C:\x)"}},
        {R"(editor a\sb)", {"editor", "a", "b"}},
        {R"(editor "unfinished)", {}},
        {"", {}},
    };
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.desktop");
    for (const auto& [exec, command] : cases) {
        write(path,
            "# Exec=comment\n[Desktop Entry]\nTryExec=no\nExec = " + exec
                + "\n[Desktop Action New]\nExec=other\n");
        EXPECT_EQ(commandFromDesktopEntry(path), command) << exec.constData();
    }
}

TEST(Applications, StartThroughTheirDesktopEntry)
{
    const QString folder
        = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation) + '/';
    const QTemporaryDir results;
    const QString result = results.filePath("result");
    write(folder + "com.example.writer.desktop",
        "[Desktop Entry]\nExec=sh -c \"printf '%%s,' \\\\\"\\\\$@\\\\\" > '" + result.toUtf8()
            + "'\" name %F\n");
    write(folder + "com.example.removed.desktop", "[Desktop Entry]\nExec=/no/such/program\n");
    write(folder + "../outside.desktop", "[Desktop Entry]\nExec=sh\n");

    EXPECT_EQ(applicationPath("com.example.writer"), QStandardPaths::findExecutable("sh"));
    for (const char* identifier :
        {"com.example.removed", "com.example.unknown", "../outside", ""}) {
        EXPECT_EQ(applicationPath(identifier), "") << identifier;
        EXPECT_FALSE(launchApplication(applicationEntry(identifier), {})) << identifier;
    }

    int ends = 0;
    EXPECT_TRUE(
        launchApplication(applicationEntry("com.example.writer"), {"a b", "$c"}, [&] { ++ends; }));
    EXPECT_EQ(ends, 0);
    EXPECT_TRUE(processEventsUntil([&] { return ends == 1; }));
    QFile file(result);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "a b,$c,");
}

TEST(Applications, KnowOtherCopies)
{
    EXPECT_FALSE(isOtherCopyRunning());
    int started[2];
    ASSERT_EQ(pipe(started), 0);
    const pid_t copy = fork();
    if (copy == 0) {
        const char seesUs = isOtherCopyRunning();
        (void)!::write(started[1], &seesUs, 1);
        pause();
    }
    char seesUs = false;
    EXPECT_EQ(read(started[0], &seesUs, 1), 1);
    EXPECT_TRUE(seesUs);
    EXPECT_TRUE(isOtherCopyRunning());
    kill(copy, SIGKILL);
    waitpid(copy, nullptr, 0);
    EXPECT_FALSE(isOtherCopyRunning());
}
