#include "OpeningTest.h"

#include "defaults/KXSharedPropertyList.h"
#include "document/RecentFiles.h"
#include "files/KXFileWrapper.h"
#include "picturefiles/PictureFile.h"
#include "resources/KXBundle.h"
#include "resources/KXServiceUtils.h"

#include <QProcess>
#include <QStandardPaths>

namespace {

// Starts the program itself, as it was built, for a user who has seen the tour.
class ProgramTest : public OpeningTest {
protected:
    ProgramTest()
    {
        const QString container = userData + '/' + KXServiceUtils::containerIdentifier() + '.'
            + appBundle().infoDictionary()["CFBundleIdentifier"].toString();
        EXPECT_TRUE(KXSharedPropertyList(container + "/settings.plist")
                        .merge({{"onboardingAlreadyShown", true}}));
        environment.insert("TMPDIR", temporary.path());
    }
    ~ProgramTest() override
    {
        EXPECT_EQ(QDir(temporary.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
            QStringList());
    }

    void start(QProcess& program, const QStringList& arguments) const
    {
        program.setProcessEnvironment(environment);
        program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        program.start(QCoreApplication::applicationDirPath() + "/lyrafen", arguments);
    }
    static void expectSuccess(QProcess& program)
    {
        EXPECT_TRUE(processEventsUntil([&] { return program.state() == QProcess::NotRunning; }));
        EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
        EXPECT_EQ(program.exitCode(), 0);
    }

    QString keptDocument(const QString& name)
    {
        open({photograph("a.jpg")});
        const QString path = folder.filePath(name);
        const auto package = document()->fileWrapper(true, false, false)();
        EXPECT_TRUE(package && package->writeToPath(path));
        return path;
    }
    static bool isInOpenRecent(const QString& path)
    {
        return processEventsUntil(
            [&] { return RecentFiles().entries().contains({QUrl::fromLocalFile(path)}); });
    }

    const QString userData = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QTemporaryDir temporary;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
};

QByteArray contentsOf(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

QString base64(const QByteArray& text) { return text.toBase64(); }

// How much can be seen there, in steps of 8 bits.
double detail(const QString& path, cv::Rect part)
{
    const auto file = readPictureFile(path);
    EXPECT_TRUE(file) << path.toStdString();
    if (!file)
        return 0;
    cv::Scalar mean, deviation;
    cv::meanStdDev(file->pixels(part), mean, deviation);
    return deviation[1] / (file->pixels.depth() == CV_16U ? 257 : 1);
}

}

TEST_F(ProgramTest, MergesWhatAHostHandsOver)
{
    const QStringList exposures{
        photograph("dark.jpg", -5), photograph("middle.jpg"), photograph("bright.jpg", 2)};
    QByteArray list, before;
    for (const QString& path : exposures) {
        list += QByteArray::number(path.toUtf8().size()) + ':' + path.toUtf8();
        before += contentsOf(path);
    }
    const QString result = folder.filePath("result.tif");
    QProcess program;
    start(program,
        {"-KXPluginMode", "-KXProcessAutomatically", "-KXHDRBracket", base64(list), "-KXResPath",
            base64(result.toUtf8())});
    expectSuccess(program);
    EXPECT_EQ(program.readAllStandardOutput(), "Apply\n");

    const cv::Rect window(180, 30, 80, 80), room(20, 20, 120, 160);
    EXPECT_EQ(detail(exposures[1], window), 0);
    EXPECT_GT(detail(result, window), 5);
    EXPECT_GT(detail(result, room), 2 * detail(exposures[0], room));

    QByteArray after;
    for (const QString& path : exposures)
        after += contentsOf(path);
    EXPECT_EQ(after, before);
}

TEST_F(ProgramTest, RunsOnceAndOpensWhatLaterStartsBring)
{
    const QString first = keptDocument("first.lyh"), second = folder.filePath("second.lyh");
    ASSERT_TRUE(KXFileWrapper::read(first)->writeToPath(second));
    QProcess program, later;
    start(program, {first});
    ASSERT_TRUE(isInOpenRecent(first));
    start(later, {second});
    expectSuccess(later);
    ASSERT_TRUE(isInOpenRecent(second));
    EXPECT_EQ(program.state(), QProcess::Running);
    program.terminate();
    expectSuccess(program);
}

// A maximized window that wants more than it is given would end the program.
TEST_F(ProgramTest, TakesTheRoomThatALowScreenHasUnderWayland)
{
    if (QStandardPaths::findExecutable("weston").isEmpty())
        GTEST_SKIP() << "needs weston, which is large";
    const QString kept = keptDocument("kept.lyh"), screen = "low-screen";
    QProcess compositor, program;
    compositor.setProcessChannelMode(QProcess::MergedChannels); // it tells a lot
    compositor.start("weston",
        {"--backend=headless-backend.so", "--width=960", "--height=540", "--socket=" + screen});
    const QString runtime = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    ASSERT_TRUE(processEventsUntil([&] { return QFile::exists(runtime + '/' + screen); }));
    environment.insert("WAYLAND_DISPLAY", screen);
    environment.insert("QT_QPA_PLATFORM", "wayland");
    start(program, {kept});
    EXPECT_TRUE(isInOpenRecent(kept));
    program.terminate();
    expectSuccess(program);
    compositor.terminate();
    compositor.waitForFinished();
}
