#include "processes/RunningProgram.h"

#include "wait.h"

#include <QElapsedTimer>
#include <QLocalSocket>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <future>

namespace {

// Threads stand in for other copies of the program: locks and sockets don't tell them apart.
std::future<bool> start(const QStringList& paths, int milliseconds = 10000)
{
    return std::async(std::launch::async, &RunningProgram::handOver, paths, milliseconds);
}

bool isReady(const std::future<bool>& answer)
{
    return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

struct RunningProgramTest : testing::Test {
    const QTemporaryDir session;
    const QByteArray sessionBefore = qgetenv("XDG_RUNTIME_DIR");
    std::vector<QStringList> received;
    QByteArray token;

    RunningProgramTest() { qputenv("XDG_RUNTIME_DIR", session.path().toUtf8()); }
    ~RunningProgramTest() override
    {
        if (sessionBefore.isNull())
            qunsetenv("XDG_RUNTIME_DIR");
        else
            qputenv("XDG_RUNTIME_DIR", sessionBefore);
    }

    std::unique_ptr<RunningProgram> makeProgram()
    {
        auto program = std::make_unique<RunningProgram>();
        program->receive = [this](const QStringList& paths, const QByteArray& itsToken) {
            received.push_back(paths);
            token = itsToken;
        };
        return program;
    }

    QString socketPath() const
    {
        const QStringList names = QDir(session.path()).entryList({"lyrafen-*"}, QDir::System);
        return session.filePath(names.value(0));
    }
};

}

TEST_F(RunningProgramTest, TakesTheFilesOfLaterStarts)
{
    ASSERT_FALSE(RunningProgram::handOver({"/first.jpg"}));
    const auto program = makeProgram();

    QStringList many;
    for (int i = 0; i < 20000; ++i)
        many.append(QString("/photographs/Süd\n see/%1.nef").arg(i));
    qputenv("XDG_ACTIVATION_TOKEN", "launcher_TIME123");
    for (const QStringList& paths : {QStringList("/second.jpg"), QStringList(), many}) {
        auto later = start(paths);
        ASSERT_TRUE(processEventsUntil([&] { return isReady(later); }));
        EXPECT_TRUE(later.get());
        ASSERT_TRUE(processEventsUntil([&] { return !received.empty(); }));
        EXPECT_EQ(received, std::vector{paths});
        EXPECT_EQ(token, "launcher_TIME123");
        received.clear();
    }
    qunsetenv("XDG_ACTIVATION_TOKEN");
}

TEST_F(RunningProgramTest, IsOneOfThoseStartedTogether)
{
    std::vector<std::future<bool>> copies;
    for (int i = 0; i < 8; ++i)
        copies.push_back(start({QString::number(i)}));
    const auto readyCount = [&] { return std::ranges::count_if(copies, isReady); };
    ASSERT_TRUE(processEventsUntil([&] { return readyCount() == 1; }));
    const auto program = makeProgram();
    ASSERT_TRUE(processEventsUntil([&] { return received.size() == 7 && readyCount() == 8; }));
    EXPECT_EQ(std::ranges::count_if(copies, [](auto& copy) { return copy.get(); }), 7);
}

TEST_F(RunningProgramTest, FollowsOneThatEnded)
{
    ASSERT_FALSE(RunningProgram::handOver({}));
    makeProgram().reset();
    ASSERT_FALSE(RunningProgram::handOver({}, 0)) << "ended";
    auto program = makeProgram();
    const QString path = socketPath();
    ASSERT_TRUE(QFile::exists(path));
    program.reset();

    QFile killed(path);
    ASSERT_TRUE(killed.open(QIODevice::WriteOnly));
    killed.close();
    EXPECT_FALSE(RunningProgram::handOver({}, 0)) << "killed";
    program = makeProgram();
    auto later = start({"/a.jpg"});
    EXPECT_TRUE(processEventsUntil([&] { return isReady(later); }));
    EXPECT_TRUE(later.get());
}

TEST_F(RunningProgramTest, GetsNothingThatItsSenderOpensItself)
{
    ASSERT_FALSE(RunningProgram::handOver({}));
    const auto program = makeProgram();
    QElapsedTimer waited;
    waited.start();
    EXPECT_FALSE(start({"/impatient.jpg"}, 20).get()) << "this copy hangs meanwhile";
    EXPECT_LT(waited.elapsed(), 1000);

    auto later = start({"/patient.jpg"});
    ASSERT_TRUE(processEventsUntil([&] { return isReady(later); }));
    EXPECT_TRUE(later.get());
    EXPECT_EQ(received, std::vector{QStringList("/patient.jpg")});
}

TEST_F(RunningProgramTest, IgnoresDamagedMessages)
{
    ASSERT_FALSE(RunningProgram::handOver({}));
    const auto program = makeProgram();
    for (const QByteArray message : {"\n", "{\"paths\": \n", "{\"paths\": 3}\n", "[[[[\n"}) {
        QLocalSocket sender;
        sender.connectToServer(socketPath());
        ASSERT_TRUE(sender.waitForConnected());
        sender.write(message);
        EXPECT_TRUE(processEventsUntil([&] {
            return sender.state() == QLocalSocket::UnconnectedState;
        })) << message.constData();
        EXPECT_TRUE(sender.readAll().isEmpty());
    }
    EXPECT_TRUE(received.empty());
}
