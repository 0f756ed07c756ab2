#include "hosts/KXLauncher.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// An application is a line of shell that notes its arguments in a file.
class KXLauncherTest : public testing::Test {
protected:
    KXLauncherTest() { install(KXLauncher::targetedAppId()); }
    ~KXLauncherTest() override
    {
        QFile::remove(applications + KXLauncher::targetedAppId() + ".desktop");
    }

    QString install(const QString& identifier) const
    {
        QDir().mkpath(applications);
        const QString entry = applications + identifier + ".desktop";
        write(entry, "[Desktop Entry]\nExec=" + program.toUtf8());
        write(program, "#!/bin/sh\nsleep 0.05\necho \"$@\" >>" + log.toUtf8());
        QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        return entry;
    }
    static void write(const QString& path, const QByteArray& text)
    {
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly)) << path.toStdString();
        file.write(text);
    }

    const QTemporaryDir folder;
    const QString program = folder.filePath("program"), log = folder.filePath("log");
    const QString applications
        = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation) + '/';
};

}

TEST_F(KXLauncherTest, UnderstandsItsArguments)
{
    const QString file = program, entry = install("com.Kestrane.QUELLO");
    const QString other = install("com.example.other"), target = KXLauncher::targetedAppURL();
    const QStringList flags{"-KXLightroomPluginOwner", "-KXPluginMode"};
    const struct {
        QStringList arguments;
        QList<QStringList> starts;
        QString application;
        bool waits = false, isSilent = false;
    } cases[] = {
        {{}, {{}}, target},
        {{file, log}, {{file, log}}, target}, // one of them isn't there
        {{file, file}, {{file}, {file}}, target},
        {{file, "-KXWait"}, {{file}}, target, true},
        {{folder.path()}, {{folder.path()}}, target},
        {{"-KXAppBundlePath", entry, "a"}, {{"a"}}, entry},
        {{"-KXAppBundlePath", other, "a"}, {{"a"}}, ""},
        {{"a", "-KXAppBundlePath"}, {{"a"}}, target},
        {{"-KXExportPresets", "to"}, {{"-KXExportPresets", "to"}}, target, false, true},
    };
    for (const auto& [arguments, starts, application, waits, isSilent] : cases) {
        const HostLaunch launch = HostLaunch::fromArguments(arguments);
        SCOPED_TRACE(arguments.join(' ').toStdString());
        ASSERT_EQ(launch.starts.size(), starts.size());
        for (int i = 0; i < starts.size(); ++i)
            EXPECT_EQ(launch.starts[i], starts[i] + flags);
        EXPECT_EQ(launch.application, application);
        EXPECT_EQ(launch.waits, waits);
        EXPECT_EQ(launch.isSilent, isSilent);
    }
    QFile::remove(program); // the entry is still there
    EXPECT_EQ(HostLaunch::fromArguments({entry}).application, "");
}

TEST_F(KXLauncherTest, StartsOneAfterTheOther)
{
    const auto outputOf = [](const QStringList& arguments) {
        QProcess launcher;
        launcher.start(QCoreApplication::applicationDirPath() + "/hostlauncher", arguments);
        EXPECT_TRUE(launcher.waitForFinished());
        EXPECT_EQ(launcher.exitCode(), 0);
        return launcher.readAllStandardOutput();
    };
    EXPECT_EQ(outputOf({"-KXWait", "-KXVersion"}), "1.0.11");
    EXPECT_FALSE(QFile::exists(log));
    outputOf({"-KXWait", "first"});
    outputOf({"-KXWait", "-KXExportPresets", "second"});
    QFile file(log);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    EXPECT_EQ(file.readAll(),
        "first -KXLightroomPluginOwner -KXPluginMode\n"
        "-KXExportPresets second -KXLightroomPluginOwner -KXPluginMode\n");
}
