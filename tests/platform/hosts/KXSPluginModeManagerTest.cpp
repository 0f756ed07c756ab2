#include "hosts/KXSPluginModeManager.h"

#include "time/KXDelayedCall.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <unistd.h>

static QString base64(const QByteArray& text) { return text.toBase64(); }

TEST(KXSPluginModeManager, HearsWhatTheHostAsksFor)
{
    KXSPluginModeManager host;
    host.configureWithArguments({"-KXHDRBracket", base64("6:/a.jpg7:/\u00e9.jpg"), "/photos/b.tif",
        "-KXPluginOriginalImageName", "b", "-KXPresetName", "-Dawn-", "-KXPresetID", "7",
        "-KXExportPresets", "/presets", "-KXProcessAutomatically", "-KXAperturePluginOwner",
        "-KXPluginMode", "/app"});
    EXPECT_TRUE(host.isPluginMode());
    EXPECT_TRUE(host.isProcessAutomatically());
    EXPECT_EQ(host.pluginOwner(), PluginOwner::Aperture);
    EXPECT_EQ(host.HDRPaths(), QStringList({"/a.jpg", "/\u00e9.jpg"}));
    EXPECT_EQ(host.pathsToOpen(), host.HDRPaths());
    EXPECT_EQ(host.imagePath(), "/photos/b.tif");
    EXPECT_EQ(host.savePath(), "/photos/b.tif");
    EXPECT_EQ(host.originalImageName(), "b");
    EXPECT_EQ(host.presetName(), "-Dawn-");
    EXPECT_EQ(host.presetID(), "7");
    EXPECT_EQ(host.exportPresetsPath(), "/presets");

    host.configureWithArguments({"-KXPluginMode", "-KXPresetName"});
    EXPECT_EQ(host.pluginOwner(), PluginOwner::Lightroom);
    EXPECT_EQ(host.presetName(), "");

    host.configureWithArguments({"/photos/b.tif", "-KXPresetName", "Dawn"});
    EXPECT_FALSE(host.isPluginMode());
    EXPECT_EQ(host.pluginOwner(), PluginOwner::None);
    EXPECT_EQ(host.imagePath() + host.savePath() + host.presetName(), "");
}

TEST(KXSPluginModeManager, TakesOnlyWholeBracketLists)
{
    const struct {
        const char* what;
        QByteArray list;
        QStringList paths;
    } cases[] = {
        {"a colon in a path", "4:/a:b2:/c", {"/a:b", "/c"}},
        {"too few bytes", "2:/a9:/b", {}},
        {"bytes between entries", "2:/a 2:/b", {}},
        {"a path without its count", "2:/a/b", {}},
        {"a count that isn't a plain number", "+2:/a", {}},
        {"a negative count", "-2:/a", {}},
        {"an empty path", "0:2:/a", {}},
        {"half a character", "2:/\xc3", {}},
    };
    for (const auto& [what, list, paths] : cases) {
        KXSPluginModeManager host;
        host.configureWithArguments({"-KXPluginMode", "-KXHDRBracket", base64(list)});
        EXPECT_EQ(host.HDRPaths(), paths) << what;
    }
}

TEST(KXSPluginModeManager, TakesOnlyWholeBase64)
{
    const QString path = "/results/a picture with a long name that fills several lines.tiff";
    const QString value = base64(path.toUtf8());
    const struct {
        const char* what;
        QString value, savePath;
    } cases[] = {
        {"one line", value, path},
        {"lines", value.left(64) + "\r\n" + value.mid(64), path},
        {"a lost character", value.mid(1), ""},
        {"a foreign character", '!' + value.mid(1), ""},
        {"nothing", "", ""},
    };
    for (const auto& [what, result, savePath] : cases) {
        KXSPluginModeManager host;
        host.configureWithArguments({"/original.tiff", "-KXPluginMode", "-KXResPath", result});
        EXPECT_EQ(host.savePath(), savePath) << what;
    }
}

TEST(KXSPluginModeManager, KeepsTheEditingStateForPhotoshop)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("state");
    KXSPluginModeManager host;
    host.configureWithArguments(
        {"-KXPluginMode", "-KXPhotoshopPluginOwner", "-KXSmartObject", path});
    EXPECT_TRUE(host.isValidConditionsForPSSmartObject());
    EXPECT_FALSE(host.psSmartObjectDataExists());

    EXPECT_TRUE(host.storeSmartPressetData("a longer first state"));
    EXPECT_TRUE(host.storeSmartPressetData("second"));
    EXPECT_TRUE(host.psSmartObjectDataExists());
    EXPECT_EQ(host.smartPressetData(), "second");
    EXPECT_EQ(QDir(folder.path()).count(), 3u) << "besides . and ..";

    host.configureWithArguments({"-KXPluginMode", "-KXSmartObject", path});
    EXPECT_FALSE(host.isValidConditionsForPSSmartObject());
    EXPECT_FALSE(host.storeSmartPressetData("of another host"));
    EXPECT_EQ(host.smartPressetData(), "second");
}

TEST(KXSPluginModeManager, AnswersOnce)
{
    KXSPluginModeManager host;
    const auto outputOf = [&](std::function<void()> answer) {
        host.configureWithArguments({"-KXPluginMode"});
        testing::internal::CaptureStdout();
        callLater(0, answer);
        EXPECT_EQ(QCoreApplication::exec(), 0); // ends by the answer
        return testing::internal::GetCapturedStdout();
    };
    EXPECT_EQ(outputOf([&] {
        host.applyPluginMode();
        host.cancelEditImage();
    }),
        "Apply\n");
    EXPECT_EQ(outputOf([&] {
        host.cancelEditImage();
        host.applyPluginMode();
    }),
        "Cancel\n");
}

TEST(KXSPluginModeManager, EndsAsUsualWhenNobodyListens)
{
    KXSPluginModeManager host;
    host.configureWithArguments({"-KXPluginMode"});
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const int output = dup(STDOUT_FILENO);
    dup2(ends[1], STDOUT_FILENO);
    close(ends[0]);
    close(ends[1]);
    callLater(0, [&] { host.applyPluginMode(); });
    EXPECT_EQ(QCoreApplication::exec(), 0);
    dup2(output, STDOUT_FILENO);
    close(output);
}
