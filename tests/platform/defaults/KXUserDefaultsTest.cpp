#include "defaults/KXUserDefaults.h"
#include "propertylists/KXPropertyList.h"
#include "time/KXTestClock.h"

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class KXUserDefaultsTest : public testing::Test {
protected:
    const QTemporaryDir folder;
    const QString path = folder.filePath("lyrafen/defaults.plist");
    KXTestClock clock;
};

TEST_F(KXUserDefaultsTest, AnswersStoredThenRegisteredThenNothing)
{
    KXUserDefaults defaults(path);
    defaults.registerDefaults({{"quality", 90}, {"link", "https://example.org/a"}});
    EXPECT_EQ(defaults.integerForKey("quality"), 90);
    defaults.setObject(75.5, "quality");
    EXPECT_EQ(defaults.objectForKey("quality"), 75.5);
    defaults.setObject(QVariant(), "quality");
    EXPECT_EQ(defaults.integerForKey("quality"), 90);

    EXPECT_EQ(defaults.URLForKey("link").host(), "example.org");
    EXPECT_FALSE(defaults.objectForKey("absent").isValid());
    EXPECT_FALSE(defaults.boolForKey("absent"));
    EXPECT_EQ(defaults.stringForKey("absent"), "");
    EXPECT_TRUE(defaults.URLForKey("absent").isEmpty());
}

TEST_F(KXUserDefaultsTest, SharesItsFileWithOtherCopies)
{
    KXUserDefaults first(path), second(path);
    first.setObject("first", "a");
    second.setObject("second", "b");
    clock.advance(5);
    EXPECT_EQ(second.stringForKey("a"), "first");
    EXPECT_EQ(first.stringForKey("b"), "");
    first.synchronize();
    EXPECT_EQ(first.stringForKey("b"), "second");

    second.setObject(QVariant(), "a");
    second.synchronize();
    first.synchronize();
    EXPECT_FALSE(first.objectForKey("a").isValid());
}

TEST_F(KXUserDefaultsTest, KeepsChangesThatCouldNotBeSaved)
{
    KXUserDefaults defaults(path);
    QDir().mkpath(path); // a folder in the place of the file
    defaults.setObject(7, "speed");
    defaults.synchronize();
    EXPECT_EQ(defaults.integerForKey("speed"), 7);

    QDir().rmdir(path);
    defaults.synchronize();
    EXPECT_EQ(KXUserDefaults(path).integerForKey("speed"), 7);
}

TEST_F(KXUserDefaultsTest, RefusesWhatWouldKeepTheOthersFromBeingSaved)
{
    KXUserDefaults defaults(path);
    defaults.setObject(7, "speed");
    defaults.setObject(QVariantList{QVariant()}, "speed");
    defaults.synchronize();
    EXPECT_EQ(KXUserDefaults(path).integerForKey("speed"), 7);
}

// Runs in a process of its own, started by the next test.
TEST(KXUserDefaults, DISABLED_ChangeAndEnd)
{
    qputenv("XDG_DATA_HOME", qgetenv("DATA_OF_ENDING_PROGRAM"));
    KXUserDefaults::standardUserDefaults().setObject(7, "speed");
}

TEST_F(KXUserDefaultsTest, SavesAtTheEndOfTheProgram)
{
    QProcess program;
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("DATA_OF_ENDING_PROGRAM", folder.path());
    environment.insert("GTEST_TOTAL_SHARDS", "1");
    environment.insert("GTEST_SHARD_INDEX", "0");
    program.setProcessEnvironment(environment);
    program.start(QCoreApplication::applicationFilePath(),
        {"--gtest_filter=*DISABLED_ChangeAndEnd", "--gtest_also_run_disabled_tests"});
    ASSERT_TRUE(program.waitForFinished());
    EXPECT_EQ(KXUserDefaults(path).integerForKey("speed"), 7);
}
